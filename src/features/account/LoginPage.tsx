import { useLayoutEffect, useState } from "react";
import { type Credentials, hasHadAccount } from "../../core/net/AuthRepository";
import { networkErrorMessage } from "../../core/net/networkErrorMessage";
import { useAtomValue } from "../../core/state/atom";
import { preferenceStoreProvider } from "../../core/state/services";
import { AppToast } from "../../core/ui/AppToast";
import { commonTexts } from "../../core/ui/commonTexts";
import { blockDoubleTap } from "../../core/ui/doubleTap";
import { useNavigator } from "../../core/ui/navigator/navigatorProvider";
import { useClosePage } from "../../core/ui/navigator/useClosePage";
import { useText } from "../../core/ui/useText";
import { Button } from "../../core/ui/widgets/Button";
import { feedbackHubPage } from "../support/pages";
import { AccountForm, FooterLink } from "./AccountForm";
import { registerPage } from "./pages";
import { RegisterForm } from "./RegisterPage";
import { texts } from "./texts";
import { useLogin } from "./useLogin";

/** Login or registration, for features that need an account. Closes with true after the login. */
export function AccountPage() {
  const close = useClosePage<boolean>();
  const isReturning = hasHadAccount(useAtomValue(preferenceStoreProvider));
  const [username, setUsername] = useState<string | undefined>(isReturning ? "" : undefined);
  const isNew = username === undefined;
  // biome-ignore lint/correctness/useExhaustiveDependencies: "Sign up" appears in the place of "Log in"
  useLayoutEffect(blockDoubleTap, [isNew]);
  if (!isNew) return <LoginForm firstUsername={username} onLoggedIn={() => close(true)} />;
  return (
    <RegisterForm
      onRegistered={(account) => (account.isLoggedIn ? close(true) : setUsername(account.username))}
      onToLogIn={() => setUsername("")}
    />
  );
}

/** Closes with true after a login. */
export function LoginPage() {
  const close = useClosePage<boolean>();
  return <LoginForm firstUsername="" onLoggedIn={() => close(true)} />;
}

function LoginForm({ firstUsername, onLoggedIn }: { firstUsername: string; onLoggedIn: () => void }) {
  const say = useText();
  const navigator = useNavigator();
  const logIn = useLogin();
  const [username, setUsername] = useState(firstUsername);

  const submit = async (credentials: Credentials) => {
    try {
      if (!(await logIn(credentials))) return;
      AppToast.showSuccess(texts.loggedIn);
      onLoggedIn();
    } catch (error) {
      AppToast.error(networkErrorMessage(error, texts.loginFailed));
    }
  };

  const signUp = async () => {
    const account = await navigator.push(registerPage);
    if (!account) return;
    if (account.isLoggedIn) onLoggedIn();
    setUsername(account.username);
  };

  const help = async () => {
    const question = { title: texts.forgotten, body: texts.forgottenWay, confirm: texts.writeToUs };
    if (await navigator.confirm(question)) await navigator.push(feedbackHubPage, {});
  };

  return (
    <AccountForm
      purpose="logIn"
      username={username}
      onUsernameChange={setUsername}
      onSubmit={submit}
      title={
        <>
          <span className="block text-base text-muted">{say(texts.welcomeBack)}</span>
          <span className="block font-black text-3xl text-brand">{say(commonTexts.productName)}</span>
        </>
      }
      help={
        <Button kind="quiet" onClick={help} className="-mt-1 self-center">
          {say(texts.forgotten)}
        </Button>
      }
      footer={
        <>
          {say(texts.noAccountYet)}
          <FooterLink onTap={signUp}>{say(texts.toSignUp)}</FooterLink>
        </>
      }
    />
  );
}
