import { useState } from "react";

interface TypedValue<Value> {
  value: Value;
  write?: (value: Value) => string;
  /** Returns `undefined` if the text is not valid yet. */
  read: (text: string) => Value | undefined;
  onChange: (value: Value) => void;
}

/**
 * For a text field whose value is no text, such as a number. It keeps what is being typed, and updates the
 * value whenever the text is valid.
 */
export function useTypedValue<Value>({ value, write = String, read, onChange }: TypedValue<Value>) {
  const [typedText, setTypedText] = useState<string>();
  return {
    value: typedText ?? write(value),
    onChange(text: string) {
      setTypedText(text);
      const next = read(text);
      if (next !== undefined) onChange(next);
    },
    onBlur: () => setTypedText(undefined),
  };
}

export const readWholeNumber = (text: string) => (/^\s*\d+\s*$/.test(text) ? Number(text) : undefined);
