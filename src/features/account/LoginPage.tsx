import { useState } from "react";
import LockIcon from "~icons/material-symbols/lock-outline";
import { AuthNotifier } from "../../core/net/AuthNotifier";
import { networkErrorMessage } from "../../core/net/networkErrorMessage";
import { useAtomValue } from "../../core/state/atom";
import type { Text } from "../../core/text/Text";
import { AppToast } from "../../core/ui/AppToast";
import { commonTexts } from "../../core/ui/commonTexts";
import { useNavigator } from "../../core/ui/navigator/navigatorProvider";
import { useClosePage } from "../../core/ui/navigator/useClosePage";
import { useText } from "../../core/ui/useText";
import { Button } from "../../core/ui/widgets/Button";
import { AccountFrame, FooterLink } from "./AccountFrame";
import { AgreementTickRow } from "./agreement/AgreementTickRow";
import { PasswordField } from "./PasswordField";
import { registerPage } from "./pages";
import { texts } from "./texts";
import { UsernameField } from "./UsernameField";
import { useLogin } from "./useLogin";

/** Closes with true after a login. */
export function LoginPage() {
  const say = useText();
  const navigator = useNavigator();
  const close = useClosePage<boolean>();
  const { isLoading } = useAtomValue(AuthNotifier);
  const logIn = useLogin();
  const [username, setUsername] = useState("");
  const [password, setPassword] = useState("");
  const [hasAgreed, setAgreed] = useState(false);
  const [errors, setErrors] = useState<{ username?: Text; password?: Text }>({});

  const submit = async () => {
    if (isLoading) return;
    if (!hasAgreed) {
      AppToast.info(texts.agreeFirst);
      return;
    }
    const found = {
      username: username.trim() ? undefined : texts.usernameMissing,
      password: password ? undefined : texts.passwordMissing,
    };
    setErrors(found);
    if (found.username || found.password) return;
    try {
      if (!(await logIn({ username: username.trim(), password }))) return;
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
    <AccountFrame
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
    >
      <UsernameField
        label={say(texts.loginUsername)}
        placeholder={say(texts.loginUsernameHint)}
        value={username}
        onChange={setUsername}
        error={errors.username && say(errors.username)}
      />
      <PasswordField
        label={say(texts.password)}
        placeholder={say(texts.passwordHint)}
        value={password}
        onChange={setPassword}
        error={errors.password && say(errors.password)}
        name="password"
        autoComplete="current-password"
        enterKeyHint="done"
      />
      <AgreementTickRow value={hasAgreed} text={texts.agreeToLogIn} onChange={setAgreed} />
      <Button type="submit" wide busy={isLoading} icon={<LockIcon />} className="min-h-12.5">
        {say(texts.logIn)}
      </Button>
    </AccountFrame>
  );
}
