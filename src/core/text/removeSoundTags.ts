import { soundName } from "./soundName";

const soundTag = new RegExp(
  String.raw`\[anki:tts[^\]]{0,300}\].*?\[\/anki:tts\]|\[anki:tts[^\]]{0,300}\]|\[sound${soundName}\]`,
  "gis",
);

/** Removes what is heard and not read: `[sound:…]`, and speech markup with its text. */
export function removeSoundTags(html: string): string {
  return html.replace(soundTag, "");
}
