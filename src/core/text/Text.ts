/** A text in both languages of the app. */
export interface Text {
  readonly zh: string;
  readonly en: string;
}

export type Language = keyof Text;

/** For names and numbers, which are the same in both languages. */
export const sameInBoth = (text: string): Text => ({ zh: text, en: text });

/** The texts of one feature: fixed ones, and functions for those with a number or a name inside. */
export type Texts = Readonly<Record<string, Text | ((...values: never[]) => Text)>>;
