import { useState } from "react";

interface TypedValue<Value> {
  value: Value;
  write?: (value: Value) => string;
  /** Nothing for a text that is no value yet. */
  read: (text: string) => Value | undefined;
  onChange: (value: Value) => void;
}

/** For a field that holds no text: it keeps what is being typed, and the value follows whenever it can be read. */
export function useTypedValue<Value>({ value, write = String, read, onChange }: TypedValue<Value>) {
  const [typed, setTyped] = useState<string>();
  return {
    value: typed ?? write(value),
    onChange(text: string) {
      setTyped(text);
      const next = read(text);
      if (next !== undefined) onChange(next);
    },
    onBlur: () => setTyped(undefined),
  };
}

export const readWholeNumber = (text: string) => (/^\s*\d+\s*$/.test(text) ? Number(text) : undefined);
