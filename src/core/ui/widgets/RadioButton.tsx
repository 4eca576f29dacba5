import { Radio } from "@base-ui/react/radio";
import type { ComponentPropsWithRef } from "react";

interface RadioButtonProps extends Omit<ComponentPropsWithRef<"button">, "value"> {
  value: string | number;
}

/** An unstyled option for Base UI's `RadioGroup`. The selected one has `data-checked`. */
export function RadioButton({ value, ...props }: RadioButtonProps) {
  return <Radio.Root value={value} nativeButton render={<button type="button" {...props} />} />;
}
