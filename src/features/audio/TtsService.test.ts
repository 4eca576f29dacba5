import { expect, it } from "vitest";
import { ApiException, wayCodes } from "../../core/net/ApiException";
import { memoryPreferenceStore, type PreferenceStore } from "../../platform/PreferenceStore";
import { keyOf, type TtsAudioCache } from "./TtsAudioCache";
import { TtsService } from "./TtsService";

const good = "sound";
const rubbish = "<html>";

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

interface World {
  mode?: string;
  /** What the server sends, one after the other; then it is out of reach. */
  server?: string[];
  hasSystemVoice?: boolean;
  isUntouched?: boolean;
  isSlow?: boolean;
  isServerRobotic?: boolean;
  phoneSpeaks?: string;
  preferences?: PreferenceStore;
}

/** What happens is written down in order. The server takes its time over the text "slow". */
function openWorld({
  mode = "auto",
  server = [],
  hasSystemVoice = true,
  isUntouched,
  isSlow,
  isServerRobotic = false,
  phoneSpeaks = "en-US",
  ...given
}: World) {
  const events: string[] = [];
  const answers = [...server];
  let release = () => {};
  const tts = new TtsService({
    cache: memoryCache(),
    preferences: given.preferences ?? memoryPreferenceStore({ quorva_kit_tts_channel_mode: mode }),
    synthesize: async ({ text }) => {
      events.push("ask");
      if (text === "slow") await new Promise<void>((resolve) => (release = resolve));
      const answer = answers.shift();
      if (!answer) throw new ApiException(isSlow ? wayCodes.timeout : wayCodes.noConnection, "");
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

it.each<[string, World, string[], string?]>([
  ["the server speaks", { server: [good] }, ["ask", "server's voice"]],
  ["without a network the phone does", {}, ["ask", "phone's voice"]],
  ["without either it fails, for the queue to go on", { hasSystemVoice: false }, ["ask"], "failed"],
  ["a phone speaks before a machine", { server: [good], isServerRobotic: true }, ["phone's voice"]],
  [
    "but not a language that it does not know",
    { server: [good], isServerRobotic: true, phoneSpeaks: "fr-FR" },
    ["ask", "server's voice"],
  ],
  [
    "nor before a voice that was chosen",
    {
      server: [good],
      isServerRobotic: true,
      preferences: memoryPreferenceStore({ quorva_kit_active_tts_vcn: "amy" }),
    },
    ["ask", "server's voice"],
  ],
  ["online only: the phone stays silent", { mode: "online" }, ["ask"], "failed"],
  ["phone only: nobody asks the server", { mode: "system", server: [good] }, ["phone's voice"]],
  [
    "phone only, without a voice: the server steps in, and the learner hears of it",
    { mode: "system", server: [good], hasSystemVoice: false },
    ["notice", "ask", "server's voice"],
  ],
  ["rubbish is fetched once more", { server: [rubbish, good] }, ["ask", "ask", "server's voice"]],
  ["and not for ever", { server: [rubbish, rubbish, good] }, ["ask", "ask", "phone's voice"]],
  ["before the first touch nothing is lost", { server: [good], isUntouched: true }, ["ask"], "failed"],
])("%s", async (_, world, expected, outcome) => {
  const { tts, events } = openWorld(world);
  expect(await speak(tts)).toBe(outcome);
  expect(events).toEqual(expected);
});

it("waits for a slow server only once, unless nobody else can speak", async () => {
  const { tts, events } = openWorld({ isSlow: true });
  await speak(tts, "dog");
  await speak(tts, "cat");
  expect(events).toEqual(["ask", "phone's voice", "phone's voice"]);
  await tts.speak({ text: "dog", voice: "amy" }, new AbortController().signal);
  expect(events.slice(3)).toEqual(["ask", "phone's voice"]);
  const mute = openWorld({ isSlow: true, hasSystemVoice: false });
  await speak(mute.tts, "dog");
  await speak(mute.tts, "cat");
  expect(mute.events).toEqual(["ask", "ask"]);
});

it("reads a long text to its end, and changes the voice at most once", async () => {
  const { tts, events } = openWorld({ server: [good, good] });
  const sentences = Array.from({ length: 20 }, (_, index) => `Here is sentence ${index} of a long card. `);
  await speak(tts, sentences.join(""));
  const voices = events.filter((event) => event !== "ask");
  expect(voices).toEqual(["server's voice", "server's voice", "phone's voice", "phone's voice"]);
});

it("asks the server once for what is fetched ahead and then spoken twice", async () => {
  const { tts, events, answerNow } = openWorld({ server: [good] });
  void tts.preload({ text: "slow", lang: "en_US" });
  const spoken = speak(tts, " slow ");
  await new Promise((resolve) => setTimeout(resolve));
  answerNow();
  await spoken;
  await speak(tts, "slow");
  expect(events).toEqual(["ask", "server's voice", "server's voice"]);
});

it.each([[[good]], [[]]])(
  "says nothing more once it is stopped, whatever the server brings (%j)",
  async (server) => {
    const { tts, events, answerNow } = openWorld({ server });
    const answered = new AbortController();
    const spoken = speak(tts, "slow", answered.signal);
    await new Promise((resolve) => setTimeout(resolve));
    answered.abort();
    answerNow();
    await spoken;
    expect(events).toEqual(["ask"]);
  },
);

it("without a network, who chose another voice hears the one before; who tries a voice hears no other", async () => {
  const preferences = memoryPreferenceStore();
  const { tts, events } = openWorld({ server: [good], hasSystemVoice: false, preferences });
  await speak(tts, "dog");
  preferences.set("quorva_kit_active_tts_vcn", "amy");
  await speak(tts, "dog");
  const { signal } = new AbortController();
  await expect(tts.speak({ text: "dog", lang: "en_US", voice: "amy" }, signal)).rejects.toThrow();
  expect(events).toEqual(["ask", "server's voice", "ask", "server's voice", "ask"]);
});
