import { useState } from "react";
import LockIcon from "~icons/material-symbols/lock-outline";
import { AuthNotifier, registerAccount } from "../../core/net/AuthNotifier";
import { networkErrorMessage } from "../../core/net/networkErrorMessage";
import { useAtomValue, useSetAtom } from "../../core/state/atom";
import type { Text } from "../../core/text/Text";
import { AppToast } from "../../core/ui/AppToast";
import { commonTexts } from "../../core/ui/commonTexts";
import { useClosePage } from "../../core/ui/navigator/useClosePage";
import { useText } from "../../core/ui/useText";
import { Button } from "../../core/ui/widgets/Button";
import { AccountFrame, FooterLink } from "./AccountFrame";
import { validateRegisterPassword, validateRegisterUsername } from "./accountRules";
import { AgreementTickRow } from "./agreement/AgreementTickRow";
import { PasswordField } from "./PasswordField";
import { texts } from "./texts";
import { UsernameField } from "./UsernameField";
import { useLogin } from "./useLogin";

export function RegisterPage() {
  const say = useText();
  const close = useClosePage<{ username: string; isLoggedIn: boolean }>();
  const { isLoading } = useAtomValue(AuthNotifier);
  const register = useSetAtom(registerAccount);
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
      username: validateRegisterUsername(username),
      password: validateRegisterPassword(password),
    };
    setErrors(found);
    if (found.username || found.password) return;
    const credentials = { username: username.trim(), password };
    try {
      await register(credentials);
    } catch (error) {
      AppToast.error(networkErrorMessage(error, texts.registerFailed));
      return;
    }
    // The account is there now. Whatever goes wrong from here on is a matter of the login.
    let isLoggedIn = false;
    try {
      isLoggedIn = await logIn(credentials);
      if (isLoggedIn) AppToast.showSuccess(texts.registered);
    } catch (error) {
      AppToast.error(networkErrorMessage(error, texts.loginFailed));
    }
    close({ username: credentials.username, isLoggedIn });
  };

  return (
    <AccountFrame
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
          <FooterLink onTap={() => close()}>{say(texts.toLogIn)}</FooterLink>
        </>
      }
    >
      <UsernameField
        label={say(texts.username)}
        placeholder={say(texts.usernameHint)}
        value={username}
        onChange={setUsername}
        onBlur={() => setErrors({ ...errors, username: validateRegisterUsername(username) })}
        error={errors.username && say(errors.username)}
      />
      <PasswordField
        label={say(texts.password)}
        placeholder={say(texts.passwordHint)}
        value={password}
        onChange={setPassword}
        error={errors.password && say(errors.password)}
        name="password"
        autoComplete="new-password"
        enterKeyHint="done"
      />
      <AgreementTickRow value={hasAgreed} text={texts.agreeToSignUp} onChange={setAgreed} />
      <Button type="submit" wide busy={isLoading} icon={<LockIcon />} className="min-h-12.5">
        {say(texts.signUp)}
      </Button>
    </AccountFrame>
  );
}
