import { expect, it } from "vitest";
import { createContainer } from "../state/createContainer";
import { logIn, logOut } from "./AuthNotifier";
import type { AuthRepository } from "./AuthRepository";
import { accountUid } from "./accountUid";
import { authRepositoryProvider } from "./apiClientProvider";
import { loadedForAccount } from "./loadedForAccount";

it("never shows another account's data, not even while loading or after an error", async () => {
  const repository = {
    login: async ({ username }) => ({
      username,
      accessToken: `.${btoa(JSON.stringify({ uid: +username }))}.`,
    }),
    logout: async () => {},
  } as Partial<AuthRepository> as AuthRepository;
  const container = createContainer([authRepositoryProvider.provide(repository)]);
  const as = (uid: number) => container.set(logIn, { username: String(uid), password: "" });
  const courses = loadedForAccount(async (get) => {
    if (get(accountUid) === 2) throw new Error("no network");
    return `of ${get(accountUid)}`;
  });
  container.sub(courses, () => {});
  await as(1);
  await container.set(courses);
  expect(container.get(courses).data).toBe("of 1");

  await container.set(logOut);
  await as(2);
  expect(container.get(courses)).toEqual({ isLoading: true });
  await container.set(courses);
  expect(container.get(courses)).toEqual({ error: new Error("no network"), isLoading: false });
});
