import { openSecureStore, type SecureStore } from "../../platform/SecureStore";
import { service } from "../state/service";
import { clockProvider, preferenceStoreProvider } from "../state/services";
import { ApiClient } from "./ApiClient";
import { AuthRepository } from "./AuthRepository";
import { RequestSigner, type SigningSettings } from "./contract/RequestSigner";
import { DeviceInfoService } from "./DeviceInfoService";
import { serverOrigin } from "./serverPaths";

/** Inserted by the build. */
declare const __SIGNING__: SigningSettings;

export const apiClientProvider = service(
  "apiClientProvider",
  (get) =>
    new ApiClient({
      origin: serverOrigin,
      signer: new RequestSigner(__SIGNING__),
      now: get(clockProvider).now,
    }),
);

export const secureStoreProvider = service<SecureStore>("secureStoreProvider", () => openSecureStore());

export const deviceInfoProvider = service(
  "deviceInfoProvider",
  (get) => new DeviceInfoService(get(preferenceStoreProvider)),
);

export const authRepositoryProvider = service(
  "authRepositoryProvider",
  (get) =>
    new AuthRepository({
      client: get(apiClientProvider),
      secure: get(secureStoreProvider),
      preferences: get(preferenceStoreProvider),
      device: get(deviceInfoProvider),
    }),
);
