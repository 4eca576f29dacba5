export type AiCardKind =
  | "basic"
  | "basic_typing"
  | "basic_reversed"
  | "basic_optional_reversed"
  | "cloze"
  | "cloze_typing"
  | "choice";

/** The fields that an AI fills in for each kind of card, in the order of the note type's fields. */
export const aiCardFields: Readonly<Record<AiCardKind, readonly string[]>> = {
  basic: ["front", "back"],
  basic_typing: ["front", "back"],
  basic_reversed: ["front", "back"],
  basic_optional_reversed: ["front", "back", "add_reverse"],
  cloze: ["text", "extra"],
  cloze_typing: ["text", "extra"],
  choice: ["question", "options", "answer", "explanation"],
};

export const isAiCardKind = (name: string): name is AiCardKind => Object.hasOwn(aiCardFields, name);
