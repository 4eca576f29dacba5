import { type ComponentProps, useState } from "react";
import LockIcon from "~icons/material-symbols/lock-outline";
import HiddenIcon from "~icons/material-symbols/visibility-off-outline-rounded";
import ShownIcon from "~icons/material-symbols/visibility-outline-rounded";
import { useText } from "../../core/ui/useText";
import { IconButton } from "../../core/ui/widgets/IconButton";
import { TextField } from "../../core/ui/widgets/TextField";
import { texts } from "./texts";

/** A password field, with a button that shows the password. */
export function PasswordField(props: Omit<ComponentProps<typeof TextField>, "type" | "icon" | "action">) {
  const say = useText();
  const [isShown, setShown] = useState(false);
  return (
    <TextField
      {...props}
      type={isShown ? "text" : "password"}
      autoCapitalize="none"
      spellCheck={false}
      icon={<LockIcon />}
      action={
        <IconButton
          icon={isShown ? <HiddenIcon /> : <ShownIcon />}
          label={say(isShown ? texts.hidePassword : texts.showPassword)}
          onClick={() => setShown(!isShown)}
          className="text-muted"
        />
      }
    />
  );
}
