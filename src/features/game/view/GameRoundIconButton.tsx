import type { ReactNode } from "react";
import BackIcon from "~icons/material-symbols/chevron-left-rounded";
import { classes } from "../../../core/ui/classes";
import { commonTexts } from "../../../core/ui/commonTexts";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { useText } from "../../../core/ui/useText";

interface GameRoundIconButtonProps {
  icon: ReactNode;
  label: string;
  disabled?: boolean;
  onClick: () => void;
  className?: string;
}

export function GameRoundIconButton({ icon, label, disabled, onClick, className }: GameRoundIconButtonProps) {
  return (
    <button
      type="button"
      aria-label={label}
      disabled={disabled}
      onClick={onClick}
      className={classes(
        "relative flex size-10 shrink-0 items-center justify-center rounded-full border border-line bg-surface text-2xl shadow-sm transition duration-120 after:absolute after:-inset-1 active:scale-92 disabled:opacity-35",
        className,
      )}
    >
      {icon}
    </button>
  );
}

/** Does the same as the phone's own back button. */
export function RoundBackButton({ disabled }: { disabled?: boolean }) {
  const say = useText();
  const navigator = useNavigator();
  return (
    <GameRoundIconButton
      icon={<BackIcon />}
      label={say(commonTexts.back)}
      disabled={disabled}
      onClick={() => navigator.back()}
    />
  );
}
