import { expect, it } from "vitest";
import type { CardId } from "../../../core/db/ids";
import { memoryPreferenceStore } from "../../../platform/PreferenceStore";
import type { Utterance } from "../../audio/TtsAudioCache";
import { TtsService } from "../../audio/TtsService";
import { CardAudioPlayer } from "./CardAudioPlayer";

const turn = () => new Promise((resolve) => setTimeout(resolve));

/** Long enough for both cards. Counts turns of the event loop, so that a busy machine makes no difference. */
async function settle() {
  for (let count = 0; count < 30; count += 1) await turn();
}

interface Setup {
  /** The result of each request: a sound, an invalid sound, an error, or nothing until `answer` is called. */
  server?: "good" | "invalid" | "away" | "slow";
  hasOwnVoice?: boolean;
  mode?: string;
  /** The sound that is interrupted by a phone call. */
  callDuring?: string;
}

/** Two cards, "one" and "two", read by the real player and the real `TtsService`. Each sound ends at once. */
function setUp({ server = "good", hasOwnVoice = true, mode = "auto", callDuring }: Setup) {
  const heard: string[] = [];
  const waiting: (() => void)[] = [];
  const world = { gems: 9, voices: 0, maxVoices: 0 };
  const unlocked = new Set<CardId>();
  async function sound(name: string, signal: AbortSignal) {
    heard.push(name);
    world.voices += 1;
    world.maxVoices = Math.max(world.maxVoices, world.voices);
    await turn();
    world.voices -= 1;
    if (!signal.aborted && name === callDuring) throw new DOMException("a call", "NotAllowedError");
  }
  const kept = new Map<string, Blob>();
  const tts = new TtsService({
    preferences: memoryPreferenceStore({ quorva_kit_tts_channel_mode: mode }),
    cache: {
      read: async ({ text }) => kept.get(text),
      readInAnyVoice: async ({ text }) => kept.get(text),
      write: async ({ text }, blob) => void kept.set(text, blob),
      remove: async ({ text }) => void kept.delete(text),
      sizeBytes: async () => 0,
      clear: async () => {},
    },
    isServerRobotic: async () => false,
    async synthesize({ text }: Utterance) {
      if (server === "away") throw new Error("no network");
      if (server === "slow") await new Promise<void>((resolve) => waiting.push(resolve));
      return new Blob([server === "invalid" ? "<html>" : text]);
    },
    async play(blob, signal) {
      const text = await blob.text();
      if (text === "<html>") throw new Error("cannot be played");
      await sound(text, signal);
    },
    system: {
      languages: async () => [],
      engine: async () => "",
      async speak({ text }, signal) {
        if (!hasOwnVoice) throw new Error("no voice");
        await sound(`phone: ${text}`, signal);
      },
    },
  });
  const player = new CardAudioPlayer({
    loadTrack: async (cardId) => ({
      cardId,
      frontText: "",
      backText: "",
      segments: [
        { kind: "speech", text: cardId === 1 ? "one" : "two", isBackSide: false, estimatedMs: 1000 },
      ],
    }),
    areGone: async () => false,
    speak: (passage, signal) => tts.speak(passage, signal),
    playFile: async () => {},
    playSilence: async () => {},
    fetchVoice: (passage) => tts.preload(passage),
    isUnlocked: (cardId) => unlocked.has(cardId),
    hasGem: () => world.gems > 0,
    unlock(cardId) {
      world.gems -= 1;
      unlocked.add(cardId);
    },
  });
  const answer = () => {
    for (const resolve of waiting.splice(0)) resolve();
  };
  return { player, heard, world, answer };
}

type Step = (scene: ReturnType<typeof setUp>) => unknown;

const next: Step = ({ player }) => player.next();
const pause: Step = ({ player }) => player.pause();
const resume: Step = ({ player }) => player.resume();
const answer: Step = (scene) => scene.answer();

it.each<[string, Setup, Step[], string[], { gems: number; error?: boolean }]>([
  ["without any problem", {}, [], ["one", "two"], { gems: 7 }],
  ["without a network", { server: "away" }, [], ["phone: one", "phone: two"], { gems: 9 }],
  ["without a network or a voice", { server: "away", hasOwnVoice: false }, [], [], { gems: 9, error: true }],
  ["without a network, online only", { server: "away", mode: "online" }, [], [], { gems: 9, error: true }],
  ["with invalid sounds", { server: "invalid" }, [], ["phone: one", "phone: two"], { gems: 9 }],
  ["with a slow server", { server: "slow" }, [answer, answer, answer], ["one", "two"], { gems: 7 }],
  ["only the last card after quick taps", { server: "slow" }, [next, answer], ["two"], { gems: 8 }],
  ["nothing after a pause, even if sounds arrive", { server: "slow" }, [pause, answer], [], { gems: 9 }],
  ["nothing more during a phone call", { callDuring: "one" }, [], ["one"], { gems: 9 }],
  ["on after a phone call", { callDuring: "two" }, [resume], ["one", "two", "two"], { gems: 8 }],
])("reads %s", async (_, setup, steps, heard, { gems, error = false }) => {
  const scene = setUp(setup);
  scene.player.setPlaylist("Deck", [1, 2] as CardId[]);
  await settle();
  for (const step of steps) {
    step(scene);
    await settle();
  }
  expect(scene.heard).toEqual(heard);
  expect(scene.world).toEqual({ gems, voices: 0, maxVoices: heard.length > 0 ? 1 : 0 });
  const { isPlaying, error: shown } = scene.player.getState();
  expect({ isPlaying, error: shown !== undefined }).toEqual({ isPlaying: false, error });
});
