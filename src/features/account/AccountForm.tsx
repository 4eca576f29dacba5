import { type FormEvent, type ReactNode, useState } from "react";
import BackIcon from "~icons/material-symbols/arrow-back-rounded";
import PersonIcon from "~icons/material-symbols/person-outline-rounded";
import { AuthNotifier } from "../../core/net/AuthNotifier";
import type { Credentials } from "../../core/net/AuthRepository";
import { useAtomValue } from "../../core/state/atom";
import type { Text } from "../../core/text/Text";
import { AppToast } from "../../core/ui/AppToast";
import { bottomControls } from "../../core/ui/bottomControls";
import { commonTexts } from "../../core/ui/commonTexts";
import { hideKeyboard } from "../../core/ui/hideKeyboard";
import { isEnter } from "../../core/ui/isEnter";
import { takeLostFocus } from "../../core/ui/navigator/focusTitle";
import { useNavigator } from "../../core/ui/navigator/navigatorProvider";
import { useText } from "../../core/ui/useText";
import { Button } from "../../core/ui/widgets/Button";
import { IconButton } from "../../core/ui/widgets/IconButton";
import { TextField } from "../../core/ui/widgets/TextField";
import { validateRegisterPassword, validateRegisterUsername } from "./accountRules";
import { AgreementTickRow } from "./agreement/AgreementTickRow";
import { PasswordField } from "./PasswordField";
import { texts } from "./texts";

const purposes = {
  logIn: {
    agreement: texts.agreeToLogIn,
    submit: texts.logIn,
    autoComplete: "current-password",
    usernameHint: undefined,
    checkUsername: (username: string) => (username.trim() ? undefined : texts.usernameMissing),
    checkPassword: (password: string) => (password ? undefined : texts.passwordMissing),
  },
  signUp: {
    agreement: texts.agreeToSignUp,
    submit: texts.signUp,
    autoComplete: "new-password",
    usernameHint: texts.usernameRule,
    checkUsername: validateRegisterUsername,
    checkPassword: validateRegisterPassword,
  },
};

interface AccountFormProps {
  purpose: keyof typeof purposes;
  title: ReactNode;
  username: string;
  onUsernameChange: (username: string) => void;
  /** Called with valid input, after the learner has agreed to the terms. */
  onSubmit: (credentials: Credentials) => void;
  /** Shown below the button. */
  help?: ReactNode;
  /** The link to the other page. */
  footer: ReactNode;
}

/** The page for a login or a registration. */
export function AccountForm({
  purpose,
  title,
  username,
  onUsernameChange,
  onSubmit,
  help,
  footer,
}: AccountFormProps) {
  const say = useText();
  const navigator = useNavigator();
  const { isLoading } = useAtomValue(AuthNotifier);
  const [password, setPassword] = useState("");
  const [hasAgreed, setAgreed] = useState(false);
  const [errors, setErrors] = useState<{ username?: Text; password?: Text }>({});
  const { checkUsername, checkPassword, ...words } = purposes[purpose];

  const submit = (event: FormEvent) => {
    event.preventDefault();
    hideKeyboard();
    if (isLoading) return;
    if (!hasAgreed) {
      AppToast.info(texts.agreeFirst);
      return;
    }
    const newErrors = { username: checkUsername(username), password: checkPassword(password) };
    setErrors(newErrors);
    if (!newErrors.username && !newErrors.password) onSubmit({ username: username.trim(), password });
  };

  return (
    <div className="flex h-full flex-col overflow-y-auto overscroll-contain bg-page pt-[env(safe-area-inset-top)]">
      <div className="flex min-h-13 shrink-0 items-center px-2">
        <IconButton icon={<BackIcon />} label={say(commonTexts.back)} onClick={() => navigator.back()} />
      </div>
      <main className="mx-auto flex w-full max-w-md flex-1 flex-col px-7 pb-[max(1.25rem,env(safe-area-inset-bottom))]">
        <header className="@container flex items-center justify-between gap-4 pt-2 pb-7">
          <h1 ref={takeLostFocus} className="min-w-0">
            {title}
          </h1>
          <img
            src="/icon.svg"
            alt=""
            className="@max-[15rem]:hidden size-[76px] shrink-0 rounded-[22px] shadow-card"
          />
        </header>
        <p className="-mt-3 pb-5 text-muted text-sm">{say(texts.whatFor)}</p>
        <form noValidate onSubmit={submit} className="flex flex-col gap-4">
          <TextField
            label={say(texts.username)}
            placeholder={say(texts.usernameHint)}
            value={username}
            onChange={(next) => {
              onUsernameChange(next);
              // Updates the message while typing. If it disappeared on blur, a tapped button would move away.
              if (errors.username) setErrors({ ...errors, username: checkUsername(next) });
            }}
            // Checks a new name before the form is sent.
            onBlur={() => purpose === "signUp" && setErrors({ ...errors, username: checkUsername(username) })}
            error={errors.username && say(errors.username)}
            hint={words.usernameHint && say(words.usernameHint)}
            icon={<PersonIcon />}
            name="username"
            autoComplete="username"
            autoCapitalize="none"
            spellCheck={false}
            enterKeyHint="next"
            onKeyDown={(event) => {
              if (!isEnter(event)) return;
              event.preventDefault();
              const next = event.currentTarget.form?.elements.namedItem("password");
              if (next instanceof HTMLElement) next.focus();
            }}
          />
          <PasswordField
            label={say(texts.password)}
            placeholder={say(texts.passwordHint)}
            value={password}
            onChange={setPassword}
            error={errors.password && say(errors.password)}
            name="password"
            autoComplete={words.autoComplete}
            enterKeyHint="done"
          />
          <AgreementTickRow value={hasAgreed} text={words.agreement} onChange={setAgreed} />
          <Button type="submit" wide busy={isLoading} className="min-h-12.5">
            {say(words.submit)}
          </Button>
          {help}
        </form>
        <footer
          ref={bottomControls}
          className="mt-auto flex flex-wrap items-center justify-center gap-x-1.5 pt-8 text-muted text-sm"
        >
          {footer}
        </footer>
      </main>
    </div>
  );
}

export function FooterLink({ onTap, children }: { onTap: () => void; children: ReactNode }) {
  return (
    <button type="button" onClick={onTap} className="min-h-11 px-1 font-bold text-brand">
      {children}
    </button>
  );
}
