import { useState } from "react";
import { registerAccount } from "../../core/net/AuthNotifier";
import type { Credentials } from "../../core/net/AuthRepository";
import { networkErrorMessage } from "../../core/net/networkErrorMessage";
import { useSetAtom } from "../../core/state/atom";
import { AppToast } from "../../core/ui/AppToast";
import { commonTexts } from "../../core/ui/commonTexts";
import { useClosePage } from "../../core/ui/navigator/useClosePage";
import { useText } from "../../core/ui/useText";
import { AccountForm, FooterLink } from "./AccountForm";
import type { NewAccount } from "./pages";
import { texts } from "./texts";
import { useLogin } from "./useLogin";

export function RegisterPage() {
  const close = useClosePage<NewAccount>();
  return <RegisterForm onRegistered={close} onToLogIn={() => close()} />;
}

interface RegisterFormProps {
  onRegistered: (account: NewAccount) => void;
  onToLogIn: () => void;
}

export function RegisterForm({ onRegistered, onToLogIn }: RegisterFormProps) {
  const say = useText();
  const register = useSetAtom(registerAccount);
  const logIn = useLogin();
  const [username, setUsername] = useState("");

  const submit = async (credentials: Credentials) => {
    try {
      await register(credentials);
    } catch (error) {
      AppToast.error(networkErrorMessage(error, texts.registerFailed));
      return;
    }
    // The account exists now. Any further error is about the login.
    let isLoggedIn = false;
    try {
      isLoggedIn = await logIn(credentials);
      if (isLoggedIn) AppToast.showSuccess(texts.registered);
    } catch (error) {
      AppToast.error(networkErrorMessage(error, texts.loginFailed));
    }
    onRegistered({ username: credentials.username, isLoggedIn });
  };

  return (
    <AccountForm
      purpose="signUp"
      username={username}
      onUsernameChange={setUsername}
      onSubmit={submit}
      title={
        <>
          <span className="block text-base text-muted">
            {say(texts.join)} <span className="font-bold text-brand">{say(commonTexts.productName)}</span>
          </span>
          <span className="block font-black text-2xl">{say(texts.createAccount)}</span>
        </>
      }
      footer={
        <>
          {say(texts.hasAccount)}
          <FooterLink onTap={onToLogIn}>{say(texts.toLogIn)}</FooterLink>
        </>
      }
    />
  );
}
