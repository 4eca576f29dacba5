import type { Language, Text } from "../../../core/text/Text";
import type { FieldValues } from "../../render/renderTemplate";
import { texts } from "./texts";

/** Returns the fields of the guide's sample card, which has the built-in basic note type. */
export function guideSampleFields(language: Language): FieldValues {
  const side = (title: Text, hint: Text) =>
    `<div style="text-align: center;"><div style="font-size: 20px; font-weight: bold;">${title[language]}</div><div style="font-size: 14px;">${hint[language]}</div></div>`;
  return new Map([
    ["Front", side(texts.sampleFront, texts.sampleFrontHint)],
    ["Back", side(texts.sampleBack, texts.sampleBackHint)],
  ]);
}
