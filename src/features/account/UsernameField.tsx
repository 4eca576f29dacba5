import type { ComponentProps } from "react";
import PersonIcon from "~icons/material-symbols/person-outline-rounded";
import { TextField } from "../../core/ui/widgets/TextField";

/** The keyboard's "next" leads on to the password. */
export function UsernameField(props: ComponentProps<typeof TextField>) {
  return (
    <TextField
      {...props}
      icon={<PersonIcon />}
      name="username"
      autoComplete="username"
      autoCapitalize="none"
      spellCheck={false}
      enterKeyHint="next"
      onKeyDown={(event) => {
        if (event.key !== "Enter") return;
        event.preventDefault();
        const password = event.currentTarget.form?.elements.namedItem("password");
        if (password instanceof HTMLElement) password.focus();
      }}
    />
  );
}
