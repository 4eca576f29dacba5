import { atom } from "../state/atom";
import { type AuthUser, CaptchaRequiredException, type Credentials } from "./AuthRepository";
import { authRepositoryProvider } from "./apiClientProvider";

export interface AuthState {
  /** Nobody is signed in without one. It stays while something is under way. */
  readonly user?: AuthUser;
  readonly isLoading: boolean;
  readonly error?: unknown;
}

const state = atom<AuthState>({ isLoading: true });

/** The one login state. */
export const AuthNotifier = atom((get) => get(state));

export const isLoggedInProvider = atom((get) => !!get(state).user?.accessToken);

/** Reads the login that the device has kept. */
export const restoreLogin = atom(null, async (get, set) => {
  const repository = get(authRepositoryProvider);
  const user = await repository.loadStoredTokens();
  set(state, { user, isLoading: false });
  return user;
});

/** Fails with a `CaptchaRequiredException`, or with why the login was refused. */
export const logIn = atom(null, async (get, set, credentials: Credentials, ticket?: string) => {
  set(state, { isLoading: true });
  try {
    set(state, { user: await get(authRepositoryProvider).login(credentials, ticket), isLoading: false });
  } catch (error) {
    set(state, { isLoading: false, error: error instanceof CaptchaRequiredException ? undefined : error });
    throw error;
  }
});

/** Makes an account, and nothing more: signing in can fail for reasons of its own. */
export const registerAccount = atom(null, async (get, set, credentials: Credentials) => {
  set(state, { isLoading: true });
  try {
    await get(authRepositoryProvider).register(credentials);
    set(state, { isLoading: false });
  } catch (error) {
    set(state, { isLoading: false, error });
    throw error;
  }
});

export const logOut = atom(null, async (get, set) => {
  // First the tokens, then the screens, which may ask the server at once.
  const ending = get(authRepositoryProvider).logout();
  set(state, { isLoading: false });
  await ending;
});

/** The server has ended the login; there is nobody left to tell. */
export const forgetLogin = atom(null, async (get, set) => {
  const ending = get(authRepositoryProvider).forgetLogin();
  set(state, { isLoading: false });
  await ending;
});
