import { expect, it, vi } from "vitest";
import { logIn, logOut } from "../../../core/net/AuthNotifier";
import type { AuthRepository } from "../../../core/net/AuthRepository";
import { authRepositoryProvider } from "../../../core/net/apiClientProvider";
import { createContainer } from "../../../core/state/createContainer";
import { preferenceStoreProvider } from "../../../core/state/services";
import { memoryPreferenceStore } from "../../../platform/PreferenceStore";
import { feedbackDraftProvider, hideFeedbackDraft } from "./feedbackDraft";

const uids: Record<string, number> = { anna: 4, ben: 5 };
const repository = {
  login: async ({ username }: { username: string }) => ({
    accessToken: `a.${btoa(JSON.stringify({ uid: uids[username] }))}.c`,
    username,
    isGuest: false,
  }),
  logout: async () => {},
} as unknown as AuthRepository;

it("keeps a guest's draft at the login, and hides it from the next account", async () => {
  vi.spyOn(console, "warn").mockImplementation(() => {});
  const { get, set } = createContainer([
    preferenceStoreProvider.provide(memoryPreferenceStore()),
    authRepositoryProvider.provide(repository),
  ]);
  const picture = new File([], "screen.png");
  set(feedbackDraftProvider, (draft) => ({ ...draft, contact: "anna@example.org", images: [picture] }));
  await set(logIn, { username: "anna", password: "secret" });
  set(feedbackDraftProvider, (draft) => ({ ...draft, content: "It is slow" }));
  const ofAnna = { content: "It is slow", contact: "anna@example.org", images: [picture] };
  expect(get(feedbackDraftProvider)).toMatchObject(ofAnna);
  // An expired login must not empty the form.
  await set(logOut);
  expect(get(feedbackDraftProvider)).toMatchObject(ofAnna);

  await set(logIn, { username: "ben", password: "secret" });
  expect(get(feedbackDraftProvider)).toMatchObject({ content: "", contact: "", images: [] });
  set(feedbackDraftProvider, (draft) => ({ ...draft, content: "It is fast" }));
  expect(get(feedbackDraftProvider)).toMatchObject({ content: "It is fast", contact: "", images: [] });
});

it("keeps a guest's draft at the login, even if another account has sent a ticket before", async () => {
  vi.spyOn(console, "warn").mockImplementation(() => {});
  const { get, set } = createContainer([
    preferenceStoreProvider.provide(memoryPreferenceStore()),
    authRepositoryProvider.provide(repository),
  ]);
  const write = (content: string) => set(feedbackDraftProvider, (draft) => ({ ...draft, content }));
  await set(logIn, { username: "anna", password: "secret" });
  write("It is slow");
  write("");
  await set(logOut);
  write("I cannot");
  write("I cannot log in");
  await set(logIn, { username: "ben", password: "secret" });
  expect(get(feedbackDraftProvider).content).toBe("I cannot log in");
});

it("hides a draft from guests after its author has logged out, and theirs from the author", async () => {
  const { get, set } = createContainer([
    preferenceStoreProvider.provide(memoryPreferenceStore()),
    authRepositoryProvider.provide(repository),
  ]);
  await set(logIn, { username: "anna", password: "secret" });
  set(feedbackDraftProvider, (draft) => ({ ...draft, content: "It is slow", contact: "anna@example.org" }));
  set(hideFeedbackDraft);
  await set(logOut);
  expect(get(feedbackDraftProvider)).toMatchObject({ content: "", contact: "" });
  set(feedbackDraftProvider, (draft) => ({ ...draft, contact: "ben@example.org" }));
  await set(logIn, { username: "ben", password: "secret" });
  expect(get(feedbackDraftProvider).contact).toBe("ben@example.org");
  set(feedbackDraftProvider, (draft) => ({ ...draft, content: "I forgot my password" }));
  await set(logOut);
  await set(logIn, { username: "anna", password: "secret" });
  expect(get(feedbackDraftProvider)).toMatchObject({ content: "", contact: "" });
});
