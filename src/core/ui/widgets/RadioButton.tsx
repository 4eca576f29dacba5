import { Radio } from "@base-ui/react/radio";
import type { ComponentPropsWithRef } from "react";

interface RadioButtonProps extends Omit<ComponentPropsWithRef<"button">, "value"> {
  value: string | number;
}

/** One choice of Base UI's `RadioGroup`, whatever it looks like. The chosen one has `data-checked`. */
export function RadioButton({ value, ...props }: RadioButtonProps) {
  return <Radio.Root value={value} nativeButton render={<button type="button" {...props} />} />;
}
