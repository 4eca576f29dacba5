import * as v from "valibot";
import type { PreferenceStore } from "../../platform/PreferenceStore";
import type { SecureStore } from "../../platform/SecureStore";
import { AppLogger } from "../AppLogger";
import type { Text } from "../text/Text";
import type { ApiClient } from "./ApiClient";
import { ApiException } from "./ApiException";
import * as contract from "./contract/account";
import type { DeviceInfoService } from "./DeviceInfoService";
import { IdempotencyKeys } from "./IdempotencyKeys";

export interface AuthUser {
  accessToken: string;
  username: string;
  isGuest: boolean;
}

export interface Credentials {
  username: string;
  password: string;
}

/** The server requires a captcha before it checks the password. */
export class CaptchaRequiredException extends Error {
  constructor(
    readonly captchaToken: string,
    readonly text: Text,
  ) {
    super(text.zh);
    this.name = "CaptchaRequiredException";
  }
}

const accessKey = "auth_access_token";
const refreshKey = "auth_refresh_token";
const usernameKey = "auth_username";
/** Not deleted when the learner signs out. */
const hadAccountKey = "auth_had_account";
const guestKey = "auth_is_guest";

/** Whether anybody has signed in on this phone before. */
export const hasHadAccount = (preferences: PreferenceStore) => preferences.getBoolean(hadAccountKey) ?? false;

interface Parts {
  client: ApiClient;
  secure: SecureStore;
  preferences: PreferenceStore;
  device: DeviceInfoService;
}

/** Sends requests about the account, and stores the login on the device. */
export class AuthRepository {
  /** Writes to the secure store run one after the other, so that the last one wins. */
  private lastWrite: Promise<unknown> = Promise.resolve();
  private readonly registrations = new IdempotencyKeys();

  constructor(private readonly parts: Parts) {
    parts.client.onTokensRefreshed = (tokens) => this.storeTokens(tokens);
  }

  /** Restores the tokens of the last login. If that fails, the app starts signed out, but keeps them. */
  async loadStoredTokens(): Promise<AuthUser | undefined> {
    const { client, preferences } = this.parts;
    try {
      const access = await this.readSecureValue(accessKey);
      const refresh = await this.readSecureValue(refreshKey);
      if (!access) return undefined;
      client.setTokens({ access, refresh });
      if (preferences.getBoolean(guestKey)) return undefined;
      return { accessToken: access, username: preferences.getString(usernameKey) ?? "", isGuest: false };
    } catch (error) {
      AppLogger.error("[Account] The stored login cannot be read", error);
      return undefined;
    }
  }

  async login({ username, password }: Credentials, ticket = ""): Promise<AuthUser> {
    const headers: Record<string, string> = ticket ? { [contract.captchaTicketHeader]: ticket } : {};
    try {
      const tokens = await this.parts.client.call(contract.login, { username, password }, { headers });
      await this.saveLogin({ access: tokens.accessToken, refresh: tokens.refreshToken, username });
      return { accessToken: tokens.accessToken, username, isGuest: false };
    } catch (error) {
      if (!(error instanceof ApiException)) throw error;
      const captcha = v.safeParse(contract.captchaDemand, error.data);
      throw captcha.success ? new CaptchaRequiredException(captcha.output.captcha_token, error.text) : error;
    }
  }

  async register({ username, password }: Credentials): Promise<void> {
    const { client, device } = this.parts;
    const { os_version: _, ...description } = await device.deviceDescription();
    const request = { username, password, re_password: password, ...description };
    await this.registrations.send(request, (request_id) =>
      client.call(contract.register, { ...request, request_id }),
    );
  }

  /** Signs out on this device at once. The server is informed in the background, if it can be reached. */
  async logout(): Promise<void> {
    const { client } = this.parts;
    if (client.accessToken) {
      client
        .call(contract.logout, { refresh_token: client.refreshToken ?? "" })
        .catch((error) =>
          AppLogger.info(`[Account] The server could not be informed of the logout: ${error}`),
        );
    }
    await this.clearLogin();
  }

  async changePassword({ password, again }: { password: string; again: string }): Promise<void> {
    await this.parts.client.call(contract.changePassword, { password, re_password: again });
  }

  fetchUserInfo(): Promise<v.InferOutput<typeof contract.userInfo.data>> {
    return this.parts.client.call(contract.userInfo, {}, { isBackground: true });
  }

  /** Deletes the login from this device. */
  async clearLogin(): Promise<void> {
    const { client, preferences } = this.parts;
    client.clearTokens();
    preferences.remove(usernameKey);
    preferences.remove(guestKey);
    await this.clearStoredTokens();
  }

  private async saveLogin({
    access,
    refresh,
    username,
  }: {
    access: string;
    refresh: string;
    username: string;
  }) {
    const { client, preferences } = this.parts;
    client.setTokens({ access, refresh });
    preferences.set(usernameKey, username);
    preferences.set(guestKey, false);
    preferences.set(hadAccountKey, true);
    await this.storeTokens({ access, refresh });
  }

  /** If the tokens cannot be stored, the learner stays signed in until the app is closed. */
  private storeTokens({ access, refresh }: { access: string; refresh: string }): Promise<void> {
    return this.writeInOrder(async ({ secure }) => {
      await secure.set(accessKey, access);
      // The refresh token of an earlier login could belong to another account.
      if (refresh) await secure.set(refreshKey, refresh);
      else await secure.remove(refreshKey);
    });
  }

  private clearStoredTokens(): Promise<void> {
    return this.writeInOrder(async ({ secure, preferences }) => {
      for (const key of [accessKey, refreshKey]) {
        preferences.remove(key);
        await secure.remove(key);
      }
    });
  }

  private writeInOrder(work: (parts: Parts) => Promise<void>): Promise<void> {
    const write = this.lastWrite.then(() =>
      work(this.parts).catch((error) => AppLogger.error("[Account] The login could not be stored", error)),
    );
    this.lastWrite = write;
    return write;
  }

  /** Moves a value that is still among the preferences to the secure store. */
  private async readSecureValue(key: string): Promise<string | undefined> {
    const { secure, preferences } = this.parts;
    const stored = await secure.get(key);
    if (stored) return stored;
    const earlier = preferences.getString(key);
    if (!earlier) return undefined;
    await secure.set(key, earlier);
    preferences.remove(key);
    return earlier;
  }
}
