import { useState } from "react";
import type { Credentials } from "../../core/net/AuthRepository";
import { networkErrorMessage } from "../../core/net/networkErrorMessage";
import { AppToast } from "../../core/ui/AppToast";
import { commonTexts } from "../../core/ui/commonTexts";
import { useNavigator } from "../../core/ui/navigator/navigatorProvider";
import { useClosePage } from "../../core/ui/navigator/useClosePage";
import { useText } from "../../core/ui/useText";
import { AccountForm, FooterLink } from "./AccountForm";
import { registerPage } from "./pages";
import { texts } from "./texts";
import { useLogin } from "./useLogin";

/** Closes with true after a login. */
export function LoginPage() {
  const say = useText();
  const navigator = useNavigator();
  const close = useClosePage<boolean>();
  const logIn = useLogin();
  const [username, setUsername] = useState("");

  const submit = async (credentials: Credentials) => {
    try {
      if (!(await logIn(credentials))) return;
      AppToast.showSuccess(texts.loggedIn);
      close(true);
    } catch (error) {
      AppToast.error(networkErrorMessage(error, texts.loginFailed));
    }
  };

  const signUp = async () => {
    const made = await navigator.push(registerPage);
    if (!made) return;
    if (made.isLoggedIn) close(true);
    setUsername(made.username);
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
      footer={
        <>
          {say(texts.noAccountYet)}
          <FooterLink onTap={signUp}>{say(texts.toSignUp)}</FooterLink>
        </>
      }
    />
  );
}
