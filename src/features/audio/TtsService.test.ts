import { expect, it } from "vitest";
import { ApiException, networkErrorCodes } from "../../core/net/ApiException";
import { memoryPreferenceStore, type PreferenceStore } from "../../platform/PreferenceStore";
import { keyOf, type TtsAudioCache } from "./TtsAudioCache";
import { TtsService } from "./TtsService";

const good = "sound";
const invalid = "<html>";

function memoryCache(): TtsAudioCache {
  const sounds = new Map<string, Blob>();
  return {
    read: async (utterance) => sounds.get(keyOf(utterance)),
    readInAnyVoice: async (utterance) => {
      const [place] = keyOf(utterance).split("?");
      return [...sounds].find(([key]) => key.startsWith(`${place}?`))?.[1];
    },
    write: async (utterance, sound) => void sounds.set(keyOf(utterance), sound),
    remove: async (utterance) => void sounds.delete(keyOf(utterance)),
    sizeBytes: async () => 0,
    clear: async () => sounds.clear(),
  };
}

interface Setup {
  mode?: string;
  /** The server's responses in this order. After the last one, it is unreachable. */
  server?: string[];
  hasSystemVoice?: boolean;
  isUntouched?: boolean;
  isSlow?: boolean;
  isServerRobotic?: boolean;
  phoneSpeaks?: string;
  preferences?: PreferenceStore;
}

/** Creates a service that records all events in order. The server delays its response to the text "slow". */
function openService({
  mode = "auto",
  server = [],
  hasSystemVoice = true,
  isUntouched,
  isSlow,
  isServerRobotic = false,
  phoneSpeaks = "en-US",
  preferences = memoryPreferenceStore({ quorva_kit_tts_channel_mode: mode }),
}: Setup) {
  const events: string[] = [];
  const answers = [...server];
  let release = () => {};
  const tts = new TtsService({
    cache: memoryCache(),
    preferences,
    synthesize: async ({ text }) => {
      events.push("ask");
      if (text === "slow") await new Promise<void>((resolve) => (release = resolve));
      const answer = answers.shift();
      if (!answer)
        throw new ApiException(isSlow ? networkErrorCodes.timeout : networkErrorCodes.noConnection, "");
      return new Blob([answer]);
    },
    isServerRobotic: async () => isServerRobotic,
    play: async (sound) => {
      if (isUntouched) throw new DOMException("no touch yet", "NotAllowedError");
      if ((await sound.text()) !== good) throw new Error("cannot be played");
      events.push("server's voice");
    },
    onSystemVoiceMissing: () => events.push("notice"),
    system: {
      languages: async () => (hasSystemVoice ? [phoneSpeaks] : []),
      engine: async () => "",
      speak: async () => {
        if (!hasSystemVoice) throw new Error("no voice");
        events.push("phone's voice");
      },
    },
  });
  return { tts, events, answerNow: () => release() };
}

const speak = (tts: TtsService, text = "dog", signal = new AbortController().signal) =>
  tts.speak({ text, lang: "en_US" }, signal).then(
    () => undefined,
    () => "failed",
  );

it.each<[string, Setup, string[], string?]>([
  ["uses the server's voice", { server: [good] }, ["ask", "server's voice"]],
  ["uses the phone's voice offline", {}, ["ask", "phone's voice"]],
  [
    "rejects without either voice, so that the queue can continue",
    { hasSystemVoice: false },
    ["ask"],
    "failed",
  ],
  [
    "prefers the phone's voice to a robotic one",
    { server: [good], isServerRobotic: true },
    ["phone's voice"],
  ],
  [
    "prefers a robotic voice for a language that the phone does not speak",
    { server: [good], isServerRobotic: true, phoneSpeaks: "fr-FR" },
    ["ask", "server's voice"],
  ],
  [
    "prefers a robotic voice that the learner has chosen",
    {
      server: [good],
      isServerRobotic: true,
      preferences: memoryPreferenceStore({ quorva_kit_active_tts_vcn: "amy" }),
    },
    ["ask", "server's voice"],
  ],
  ["never uses the phone's voice if the mode is online", { mode: "online" }, ["ask"], "failed"],
  ["never calls the server if the mode is system", { mode: "system", server: [good] }, ["phone's voice"]],
  [
    "uses the server's voice, with a notice, if the mode is system and the phone has no voice",
    { mode: "system", server: [good], hasSystemVoice: false },
    ["notice", "ask", "server's voice"],
  ],
  ["fetches an invalid sound again", { server: [invalid, good] }, ["ask", "ask", "server's voice"]],
  [
    "fetches an invalid sound only twice",
    { server: [invalid, invalid, good] },
    ["ask", "ask", "phone's voice"],
  ],
  [
    "tries no other voice if the browser blocks all sound before the first touch",
    { server: [good], isUntouched: true },
    ["ask"],
    "failed",
  ],
])("%s", async (_, setup, expected, outcome) => {
  const { tts, events } = openService(setup);
  expect(await speak(tts)).toBe(outcome);
  expect(events).toEqual(expected);
});

it("skips the server for a while after a timeout, unless the phone has no voice", async () => {
  const { tts, events } = openService({ isSlow: true });
  await speak(tts, "dog");
  await speak(tts, "cat");
  expect(events).toEqual(["ask", "phone's voice", "phone's voice"]);
  await tts.speak({ text: "dog", voice: "amy" }, new AbortController().signal);
  expect(events.slice(3)).toEqual(["ask", "phone's voice"]);
  const mute = openService({ isSlow: true, hasSystemVoice: false });
  await speak(mute.tts, "dog");
  await speak(mute.tts, "cat");
  expect(mute.events).toEqual(["ask", "ask"]);
});

it("reads a long text completely, and changes the voice at most once", async () => {
  const { tts, events } = openService({ server: [good, good] });
  const sentences = Array.from({ length: 20 }, (_, index) => `Here is sentence ${index} of a long card. `);
  await speak(tts, sentences.join(""));
  const voices = events.filter((event) => event !== "ask");
  expect(voices).toEqual(["server's voice", "server's voice", "phone's voice", "phone's voice"]);
});

it("calls the server once for a text that is preloaded and then spoken twice", async () => {
  const { tts, events, answerNow } = openService({ server: [good] });
  void tts.preload({ text: "slow", lang: "en_US" });
  const spoken = speak(tts, " slow ");
  await new Promise((resolve) => setTimeout(resolve));
  answerNow();
  await spoken;
  await speak(tts, "slow");
  expect(events).toEqual(["ask", "server's voice", "server's voice"]);
});

it.each([[[good]], [[]]])(
  "ends at once after an abort, and stays silent whatever the server responds (%j)",
  async (server) => {
    const { tts, events, answerNow } = openService({ server });
    const controller = new AbortController();
    const spoken = speak(tts, "slow", controller.signal);
    await new Promise((resolve) => setTimeout(resolve));
    controller.abort();
    await spoken;
    answerNow();
    await new Promise((resolve) => setTimeout(resolve));
    expect(events).toEqual(["ask"]);
  },
);

it("uses a cached sound in another voice offline, but not for a voice that the learner is trying", async () => {
  const preferences = memoryPreferenceStore();
  const { tts, events } = openService({ server: [good], hasSystemVoice: false, preferences });
  await speak(tts, "dog");
  preferences.set("quorva_kit_active_tts_vcn", "amy");
  await speak(tts, "dog");
  const { signal } = new AbortController();
  await expect(tts.speak({ text: "dog", lang: "en_US", voice: "amy" }, signal)).rejects.toThrow();
  expect(events).toEqual(["ask", "server's voice", "ask", "server's voice", "ask"]);
});
