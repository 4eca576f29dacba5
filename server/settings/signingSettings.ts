import type { SigningSettings } from "../../src/core/net/contract/RequestSigner";
import { readSecret } from "./secrets.ts";

/**
 * How the app signs its requests. The build puts these into the app, and the server reads them again: set the same
 * values for both, or let both find them in the data folder.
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

/** For tests: thrown away with them. */
export const testSigningSettings: SigningSettings = {
  appKey: "test",
  secret: "only_for_tests_0123456789_abcd",
  scheme: "test",
  timeMaskLabel: "time",
  signatureLabel: "signature",
};
