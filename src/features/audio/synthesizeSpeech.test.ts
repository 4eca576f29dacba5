/*
 * Checks which voice is requested from the server, which address the sound is fetched from, and
 * which language the phone's own voice gets. A fake client records the requests, and the first two
 * tests look only at this record. They ignore errors, since a refused text or address shows as a
 * missing entry.
 */
import { expect, it } from "vitest";
import type { ApiClient } from "../../core/net/ApiClient";
import { speechVoices } from "../../core/net/contract/voices";
import { serverOrigin } from "../../core/net/serverPaths";
import { phoneLanguageOf, serverSynthesis } from "./synthesizeSpeech";

/**
 * The default English voice comes second on purpose: "amy" instead of "jack" proves that
 * `is_default` counts more than the order.
 */
const serverVoices = [
  { vcn: "xiaohe", language: "zh-CN" },
  { vcn: "jack", language: "en-US" },
  { vcn: "amy", language: "en-US", is_default: 1 },
];

/** A server with these voices, whose sounds are at `place`. Records the voices and paths of all requests. */
function serverWith(voices: object[] | undefined, place = "/speech/1.mp3") {
  // Holds the voice first and then the path of the sound. The request for the list of voices is
  // not recorded, so it does not shift these positions.
  const requests: string[] = [];
  const client = {
    call: async (endpoint: unknown, { voice }: { voice: string }) => {
      // `undefined` stands for a list that fails to load. An empty list is a successful answer and
      // takes another path through the code.
      if (endpoint === speechVoices && !voices) throw new Error("too slow");
      if (endpoint === speechVoices) return { items: voices };
      requests.push(voice);
      return { audio_url: place };
    },
    open: async ({ path }: { path: string }) => {
      requests.push(path);
      // Three bytes of an audio type are enough to pass the check for login pages and empty
      // sounds.
      return { type: "audio/mpeg", bytes: async () => new Uint8Array(3) };
    },
  } as unknown as ApiClient;
  return { synthesize: serverSynthesis(client), requests };
}

// If `speaks` is `undefined`, no voice may be requested at all. "1453" has no letters, so
// `nearbyLang` decides.
it.each([
  { text: "chat", lang: "en_US", chosen: "jack", voices: serverVoices, speaks: "jack" },
  { text: "chat", lang: "en_GB", chosen: "xiaohe", voices: serverVoices, speaks: "amy" },
  { text: "chat", lang: "fr_FR", chosen: "jack", voices: serverVoices, speaks: undefined },
  { text: "chat", lang: "fr_FR", chosen: "nova", voices: [{ vcn: "nova", language: "" }], speaks: "nova" },
  { text: "chat", lang: "fr_FR", chosen: "jack", voices: [], speaks: "jack" },
  // Without a list of voices, the server would guess the language by the letters.
  { text: "chat", lang: "fr_FR", chosen: "jack", voices: undefined, speaks: undefined },
  { text: "chat", lang: "en_US", chosen: "jack", voices: undefined, speaks: "jack" },
  // Without a language in the request.
  { text: "chat", chosen: "xiaohe", voices: serverVoices, speaks: "amy" },
  {
    text: "chat",
    chosen: "lea",
    voices: [...serverVoices, { vcn: "lea", language: "fr-FR" }],
    speaks: "lea",
  },
  { text: "猫", chosen: "jack", voices: serverVoices, speaks: "xiaohe" },
  { text: "ねこ", chosen: "xiaohe", voices: serverVoices, speaks: undefined },
  { text: "1453", nearbyLang: "en", chosen: "xiaohe", voices: serverVoices, speaks: "amy" },
])(
  "reads $text ($lang) with the voice $speaks if $chosen is chosen",
  async ({ text, lang, nearbyLang, chosen, voices, speaks }) => {
    const { synthesize, requests } = serverWith(voices);
    await synthesize({ text, lang, nearbyLang, voice: chosen, speed: 1 }).catch(() => {});
    expect(requests[0]).toBe(speaks);
  },
);

// A relative address is resolved against the server, and an absolute one stays as it is. Other
// protocols than HTTP and HTTPS must throw before the download.
it.each([
  ["/speech/1.mp3", `${serverOrigin}/speech/1.mp3`],
  ["https://sounds.example/1.mp3", "https://sounds.example/1.mp3"],
  ["file:///etc/passwd", undefined],
])("fetches %s from %s", async (place, fetched) => {
  const { synthesize, requests } = serverWith(serverVoices, place);
  await synthesize({ text: "cat", lang: "en", voice: "amy", speed: 1 }).catch(() => {});
  expect(requests[1]).toBe(fetched);
});

// The chosen voice counts only without `lang`, and only if its language has the same script as the
// text. So "fr" replaces the guess "en" for "chat", but not "zh" for "猫". The name "nova" begins
// with no language, so the guess stays.
it.each([
  { text: "chat", chosen: "fr-FR-female", speaks: "fr" },
  { text: "chat", chosen: "zh-CN-XiaoxiaoNeural", speaks: "en" },
  { text: "chat", chosen: "nova", speaks: "en" },
  { text: "chat", lang: "en_US", chosen: "fr-FR-female", speaks: "en_US" },
  { text: "猫", chosen: "fr-FR-female", speaks: "zh" },
])("lets the phone read $text ($lang) in $speaks if $chosen is chosen", ({ text, lang, chosen, speaks }) => {
  expect(phoneLanguageOf({ text, lang }, chosen)).toBe(speaks);
});
