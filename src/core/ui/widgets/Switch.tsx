import { Switch as BaseSwitch } from "@base-ui/react/switch";

interface SwitchProps {
  label: string;
  checked: boolean;
  onChange: (checked: boolean) => void;
  disabled?: boolean;
}

export function Switch({ label, checked, onChange, disabled }: SwitchProps) {
  return (
    <BaseSwitch.Root
      aria-label={label}
      checked={checked}
      disabled={disabled}
      onCheckedChange={onChange}
      className="relative flex h-7 w-12 shrink-0 cursor-pointer rounded-full bg-line p-0.5 transition-colors duration-200 after:absolute after:-inset-2 data-checked:bg-brand data-disabled:opacity-45"
    >
      <BaseSwitch.Thumb className="size-6 rounded-full bg-white shadow-sm transition-transform duration-200 ease-out-soft data-checked:translate-x-5" />
    </BaseSwitch.Root>
  );
}
