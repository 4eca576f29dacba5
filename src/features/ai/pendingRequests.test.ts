import { expect, it } from "vitest";
import type { ApiClient } from "../../core/net/ApiClient";
import { ApiException, networkErrorCodes } from "../../core/net/ApiException";
import { logIn } from "../../core/net/AuthNotifier";
import type { AuthRepository } from "../../core/net/AuthRepository";
import { apiClientProvider, authRepositoryProvider } from "../../core/net/apiClientProvider";
import { aiCodes } from "../../core/net/contract/ai";
import { createContainer } from "../../core/state/createContainer";
import { clockProvider, preferenceStoreProvider } from "../../core/state/services";
import { memoryPreferenceStore } from "../../platform/PreferenceStore";
import { dropPendingTargets, pendingTargetsProvider, withIdempotencyKey } from "./pendingRequests";

const names = ["", "anna", "ben"];

/** `cancelled` is the server's response to a cancellation. */
async function openPhone(cancelled: { is_paid: boolean } | null = { is_paid: false }) {
  const login = async ({ username }: { username: string }) => {
    const uid = names.indexOf(username);
    return { accessToken: `.${btoa(JSON.stringify({ uid }))}.`, username, isGuest: false };
  };
  const app = createContainer([
    apiClientProvider.provide({ call: async () => cancelled } as unknown as ApiClient),
    authRepositoryProvider.provide({ login } as unknown as AuthRepository),
    preferenceStoreProvider.provide(memoryPreferenceStore()),
    clockProvider.provide({ now: () => 1_700_000_000_000 }),
  ]);
  const signIn = (username: string) => app.set(logIn, { username, password: "" });
  await signIn("anna");
  /** Sends requests with these outcomes, and returns their ids. */
  const ask = async (...outcomes: readonly (Error | undefined)[]) => {
    const ids: string[] = [];
    const remainingOutcomes = [...outcomes];
    const asking = withIdempotencyKey(
      app,
      { content: "Why?", target: { for: "note" } },
      async ({ id, retry }) => {
        for (;;) {
          ids.push(id);
          const failure = remainingOutcomes.shift();
          if (!failure) return;
          await retry(failure);
        }
      },
    );
    await asking.catch(() => {});
    return ids;
  };
  return { app, signIn, ask };
}

const lost = new ApiException(networkErrorCodes.noConnection, "away");

it.each([
  ["a full disk", new Error("The disk is full")],
  ["an expired login", new ApiException(401, "expired")],
  ["a server error", new ApiException(500, "trouble")],
])("keeps a request pending after %s, and retries it with the same id", async (_what, failure) => {
  const { app, ask } = await openPhone();
  const [first] = await ask(failure);
  expect(app.get(pendingTargetsProvider)).toHaveLength(1);
  expect(await ask(undefined)).toEqual([first]);
  expect(app.get(pendingTargetsProvider)).toEqual([]);
});

it("retries after a proxy's error, and drops a request that the server refuses", async () => {
  const { app, ask } = await openPhone();
  const ids = await ask(new ApiException(504, "Gateway Time-out"), new ApiException(aiCodes.failed, "no"));
  expect([ids.length, new Set(ids).size]).toEqual([2, 1]);
  expect(app.get(pendingTargetsProvider)).toEqual([]);
  expect(await ask(undefined)).not.toContain(ids[0]);
});

it("keeps pending requests separate for each account, also if another one signs in meanwhile", async () => {
  const { app, signIn, ask } = await openPhone();
  const asking = ask(lost, undefined);
  await signIn("ben");
  const annas = await asking;
  expect(annas).toHaveLength(1);
  expect(app.get(pendingTargetsProvider)).toEqual([]);
  expect(await ask(undefined)).not.toEqual(annas);
  await signIn("anna");
  expect(await ask(undefined)).toEqual(annas);
});

it("drops a pending request once another account on this phone has a newer answer", async () => {
  const { app, signIn, ask } = await openPhone();
  await ask(new Error("The app was closed"));
  await signIn("ben");
  app.set(dropPendingTargets, (target) => target.for === "note");
  await signIn("anna");
  expect(app.get(pendingTargetsProvider)).toEqual([]);
});

it("keeps a request pending that another account cancels on this phone", async () => {
  const { app, signIn } = await openPhone();
  const controller = new AbortController();
  const request = { content: "Why?", target: { for: "note" }, signal: controller.signal } as const;
  const asking = withIdempotencyKey(app, request, async ({ retry }) => {
    await signIn("ben");
    controller.abort();
    await retry(lost);
  });
  await expect(asking).rejects.toThrow("away");
  await signIn("anna");
  expect(app.get(pendingTargetsProvider)).toHaveLength(1);
});

it.each([
  ["drops a cancelled request that is free", { is_paid: false }, 0],
  ["keeps a cancelled request that may only reach the server later, and be charged", null, 1],
])("%s", async (_what, cancelled, pendingCount) => {
  const { app } = await openPhone(cancelled);
  const controller = new AbortController();
  const request = { content: "Why?", target: { for: "note" }, signal: controller.signal } as const;
  const asking = withIdempotencyKey(app, request, async ({ retry }) => {
    controller.abort();
    await retry(lost);
  });
  await expect(asking).rejects.toThrow("away");
  expect(app.get(pendingTargetsProvider)).toHaveLength(pendingCount);
});
