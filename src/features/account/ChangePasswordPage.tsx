import { type FormEvent, useState } from "react";
import CloseIcon from "~icons/material-symbols/close-rounded";
import { authRepositoryProvider } from "../../core/net/apiClientProvider";
import { networkErrorMessage } from "../../core/net/networkErrorMessage";
import { useAtomValue } from "../../core/state/atom";
import type { Text } from "../../core/text/Text";
import { AppToast } from "../../core/ui/AppToast";
import { commonTexts } from "../../core/ui/commonTexts";
import { hideKeyboard } from "../../core/ui/hideKeyboard";
import { useText } from "../../core/ui/useText";
import { Button } from "../../core/ui/widgets/Button";
import { IconButton } from "../../core/ui/widgets/IconButton";
import { Sheet } from "../../core/ui/widgets/Sheet";
import { validateConfirmation, validateNewPassword } from "./accountRules";
import { PasswordField } from "./PasswordField";
import { texts } from "./texts";

/** A sheet that closes once the password is changed. After an error, the typed passwords stay. */
export function ChangePasswordPage({ onClose }: { onClose: () => void }) {
  const say = useText();
  const repository = useAtomValue(authRepositoryProvider);
  const [password, setPassword] = useState("");
  const [again, setAgain] = useState("");
  const [errors, setErrors] = useState<{ password?: Text; again?: Text }>({});
  const [isBusy, setBusy] = useState(false);

  const submit = async (event: FormEvent) => {
    event.preventDefault();
    hideKeyboard();
    if (isBusy) return;
    const newErrors = {
      password: validateNewPassword(password),
      again: validateConfirmation(again, password),
    };
    setErrors(newErrors);
    if (newErrors.password || newErrors.again) return;
    setBusy(true);
    try {
      await repository.changePassword({ password, again });
      AppToast.showSuccess(texts.passwordChanged);
      onClose();
    } catch (error) {
      AppToast.error(networkErrorMessage(error, texts.passwordNotChanged));
    }
    setBusy(false);
  };

  return (
    <Sheet
      title={say(texts.changePassword)}
      actions={<IconButton icon={<CloseIcon />} label={say(commonTexts.close)} onClick={onClose} />}
    >
      <form noValidate onSubmit={submit} className="flex flex-col gap-4">
        <PasswordField
          label={say(texts.newPassword)}
          placeholder={say(texts.newPasswordHint)}
          value={password}
          onChange={setPassword}
          error={errors.password && say(errors.password)}
          autoComplete="new-password"
        />
        <PasswordField
          label={say(texts.confirmPassword)}
          placeholder={say(texts.confirmPasswordHint)}
          value={again}
          onChange={setAgain}
          error={errors.again && say(errors.again)}
          autoComplete="new-password"
        />
        <Button type="submit" wide busy={isBusy} className="mt-2">
          {say(texts.savePassword)}
        </Button>
      </form>
    </Sheet>
  );
}
