/** Takes out what is heard and not read: `[sound:…]`, and speech passages with their text. */
export function removeSoundTags(html: string): string {
  return html.replace(/\[anki:tts[^\]]{0,300}\].*?\[\/anki:tts\]|\[(?:sound|anki:tts)[^\]]{0,300}\]/gis, "");
}
