import type { SigningSettings } from "../../src/core/net/contract/RequestSigner";
import { readSecret } from "./secrets.ts";

/**
 * How the app signs its requests. The build stores these values in the app, and the server reads them as
 * well. Set the same variables for both, or use the same data folder.
 */
export function readSigningSettings(environment: NodeJS.ProcessEnv = process.env): SigningSettings {
  return {
    appKey: environment.SIGNING_APP_KEY || "quorvale",
    secret: environment.SIGNING_SECRET || readSecret(environment.DATA_FOLDER || "data", "signing"),
    scheme: environment.SIGNING_SCHEME || "quorvale-1",
    timeMaskLabel: environment.SIGNING_TIME_LABEL || "time",
    signatureLabel: environment.SIGNING_SIGNATURE_LABEL || "signature",
  };
}

/** For tests. */
export const testSigningSettings: SigningSettings = {
  appKey: "test",
  secret: "only_for_tests_0123456789_abcd",
  scheme: "test",
  timeMaskLabel: "time",
  signatureLabel: "signature",
};
