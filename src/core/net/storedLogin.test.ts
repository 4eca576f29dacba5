import { expect, it, vi } from "vitest";
import { fixedClock } from "../../platform/Clock";
import { memoryPreferenceStore } from "../../platform/PreferenceStore";
import { memorySecureStore, type SecureStore } from "../../platform/SecureStore";
import { createContainer } from "../state/createContainer";
import { clockProvider, preferenceStoreProvider } from "../state/services";
import { AuthNotifier, logIn, logOut, restoreLogin } from "./AuthNotifier";
import { apiClientProvider, secureStoreProvider } from "./apiClientProvider";

const tokens = { auth_access_token: "access", auth_refresh_token: "refresh" };

/** A phone whose app can be restarted, with a mocked server. */
function aPhone({
  secure = memorySecureStore(),
  stored = {},
}: {
  secure?: SecureStore;
  stored?: Record<string, string>;
} = {}) {
  const preferences = memoryPreferenceStore(stored);
  const fetch = vi.fn(async (_url: string) => Response.json({ code: 0, message: "", data: null }));
  vi.stubGlobal("fetch", fetch);
  const start = async () => {
    const app = createContainer([
      preferenceStoreProvider.provide(preferences),
      secureStoreProvider.provide(secure),
      clockProvider.provide(fixedClock("2026-03-10T09:00")),
    ]);
    await app.set(restoreLogin);
    return app;
  };
  return { start, secure, preferences, fetch };
}

it("restores the login after a restart, also from the preferences", async () => {
  const phone = aPhone({ stored: { ...tokens, auth_username: "anna" } });
  expect((await phone.start()).get(AuthNotifier).user).toMatchObject({
    accessToken: "access",
    username: "anna",
  });
  expect(phone.preferences.getString("auth_access_token")).toBeUndefined();
  expect((await phone.start()).get(apiClientProvider).refreshToken).toBe("refresh");
});

it("starts signed out if the stored login cannot be read, and keeps it", async () => {
  const values = memorySecureStore(tokens);
  const broken = { ...values, get: async () => Promise.reject(new Error("wrong key")) };
  expect((await aPhone({ secure: broken }).start()).get(AuthNotifier)).toEqual({ isLoading: false });
  expect(await values.get("auth_access_token")).toBe("access");
});

it("accepts a login without a refresh token, and deletes the earlier one", async () => {
  const phone = aPhone({ secure: memorySecureStore(tokens) });
  const app = await phone.start();
  phone.fetch.mockResolvedValueOnce(Response.json({ code: 0, data: { accessToken: "new" } }));
  await app.set(logIn, { username: "ben", password: "secret1" });
  expect(app.get(AuthNotifier).user?.username).toBe("ben");
  expect(await phone.secure.get("auth_refresh_token")).toBeUndefined();
});

it.each([null, {}, { accessToken: "" }])("rejects a login response with the data %j", async (data) => {
  const phone = aPhone();
  const app = await phone.start();
  phone.fetch.mockResolvedValueOnce(Response.json({ code: 0, message: "later", data }));
  await expect(app.set(logIn, { username: "anna", password: "secret1" })).rejects.toThrow();
  expect(app.get(AuthNotifier).user).toBeUndefined();
});

it("signs out at once without a network, and informs the server only once", async () => {
  const phone = aPhone({ secure: memorySecureStore(tokens), stored: { auth_username: "anna" } });
  const app = await phone.start();
  phone.fetch.mockRejectedValue(new TypeError("Failed to fetch"));
  await Promise.all([app.set(logOut), app.set(logOut)]);
  expect(phone.fetch).toHaveBeenCalledOnce();
  expect((await phone.start()).get(AuthNotifier).user).toBeUndefined();
});
