/** A whole sentence in both languages of the app. */
export interface Text {
  readonly zh: string;
  readonly en: string;
}

export type Language = keyof Text;

/** The texts of one feature: fixed ones, and functions for those with a number or a name inside. */
export type Texts = Readonly<Record<string, Text | ((...values: never[]) => Text)>>;
