import { removeSoundTags } from "../../core/text/removeSoundTags";
import { stripHtmlToSummary } from "../../core/text/stripHtmlToSummary";
import type { TextContentToken, TtsContentToken } from "./contentTokens";

interface Speech {
  readonly end: number;
  readonly token: TtsContentToken | TextContentToken;
}

/** Parses the passage whose tag starts at this position: `[anki:tts lang=en_US voices=A,B]…[/anki:tts]`. */
export function readSpeech(html: string, start: number, questionSide: boolean): Speech | undefined {
  const opening = /^\[(anki:tts|tts)((?:[^\]"]|"[^"]*")*)\]/.exec(html.slice(start, start + 1000));
  if (!opening) return undefined;
  const [tag, name, body = ""] = opening;
  const textStart = start + tag.length;
  const closing = [`[/${name}]`, "[/anki:tts]"].find((text) => html.includes(text, textStart));
  if (!closing) return undefined;
  const textEnd = html.indexOf(closing, textStart);
  const end = textEnd + closing.length;

  const attributes = readAttributes(body.trim());
  const lang = attributes.get("lang");
  if (!lang) return { end, token: { kind: "text", text: "[bad directive: anki:tts: option not set: lang]" } };
  const { voices, voice, speed, cloze_blank: blank = "[...]" } = Object.fromEntries(attributes);
  // Removes ruby text. It spells the pronunciation, so the voice would say each word twice.
  const passage = html.slice(textStart, textEnd).replace(/<r[pt]\b.*?(?=<\/?r(?:uby|[bpt])\b|$)/gis, "");
  const voiceSettings = ["lang", "voices", "speed", "cloze_blank"];
  return {
    end,
    token: {
      kind: "tts",
      source: html.slice(start, end),
      text: stripHtmlToSummary(removeSoundTags(passage)).replaceAll("[...]", () => blank),
      lang,
      voices: (voices ?? voice ?? "").split(",").filter(Boolean),
      speed: Number.parseFloat(speed ?? "") || 1,
      extraAttributes: [...attributes]
        .filter(([key]) => !voiceSettings.includes(key))
        .map(([key, value]) => `${key}=${value}`),
      questionSide,
    },
  };
}

function readAttributes(body: string): Map<string, string> {
  const attributes = new Map(
    Array.from(body.matchAll(/(\w+)=(?:"([^"]*)"|([^\s"]+))/g), ([, name, quoted, bare]) => [
      name!,
      quoted ?? bare ?? "",
    ]),
  );
  const firstWord = body.split(" ", 1)[0]!;
  if (!attributes.has("lang") && firstWord && !firstWord.includes("=")) attributes.set("lang", firstWord);
  return attributes;
}
