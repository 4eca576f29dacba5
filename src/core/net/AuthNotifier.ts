import { atom } from "../state/atom";
import { type AuthUser, CaptchaRequiredException, type Credentials } from "./AuthRepository";
import { authRepositoryProvider } from "./apiClientProvider";

export interface AuthState {
  /** Missing if nobody is signed in. */
  readonly user?: AuthUser;
  readonly isLoading: boolean;
  readonly error?: unknown;
}

const state = atom<AuthState>({ isLoading: true });

export const AuthNotifier = atom((get) => get(state));

export const isLoggedInProvider = atom((get) => !!get(state).user?.accessToken);

export const restoreLogin = atom(null, async (get, set) => {
  const repository = get(authRepositoryProvider);
  const user = await repository.loadStoredTokens();
  set(state, { user, isLoading: false });
  return user;
});

/** Throws a `CaptchaRequiredException`, or the reason why the login was refused. */
export const logIn = atom(null, async (get, set, credentials: Credentials, ticket?: string) => {
  set(state, { isLoading: true });
  try {
    set(state, { user: await get(authRepositoryProvider).login(credentials, ticket), isLoading: false });
  } catch (error) {
    set(state, { isLoading: false, error: error instanceof CaptchaRequiredException ? undefined : error });
    throw error;
  }
});

/** Creates an account without signing in, since that can fail for reasons of its own. */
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
  // `logout` clears the tokens before the screens change, since these may send requests at once.
  const logout = get(authRepositoryProvider).logout();
  set(state, { isLoading: false });
  await logout;
});

/** Signs out on this device only: the server has already ended the login. */
export const clearLogin = atom(null, async (get, set) => {
  const deletion = get(authRepositoryProvider).clearLogin();
  set(state, { isLoading: false });
  await deletion;
});
