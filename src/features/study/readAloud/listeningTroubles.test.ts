import { expect, it } from "vitest";
import type { CardId } from "../../../core/db/ids";
import { memoryPreferenceStore } from "../../../platform/PreferenceStore";
import type { Utterance } from "../../audio/TtsAudioCache";
import { TtsService } from "../../audio/TtsService";
import { CardAudioPlayer } from "./CardAudioPlayer";

const turn = () => new Promise((resolve) => setTimeout(resolve));

/** As long as both cards need; counted in turns, a busy machine changes nothing. */
async function settle() {
  for (let count = 0; count < 30; count += 1) await turn();
}

interface Trouble {
  /** What becomes of each request: a sound, rubbish, an error, or nothing until `answer`. */
  server?: "good" | "rubbish" | "away" | "slow";
  hasOwnVoice?: boolean;
  mode?: string;
  /** The phone stops this sound for a call. */
  callDuring?: string;
}

/** Two cards, "one" and "two", read by the real player and the real service; what is heard goes by in no time. */
function setUp({ server = "good", hasOwnVoice = true, mode = "auto", callDuring }: Trouble) {
  const heard: string[] = [];
  const waiting: (() => void)[] = [];
  const world = { gems: 9, voices: 0, mostVoices: 0 };
  const unlocked = new Set<CardId>();
  async function sound(name: string, signal: AbortSignal) {
    heard.push(name);
    world.voices += 1;
    world.mostVoices = Math.max(world.mostVoices, world.voices);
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
      return new Blob([server === "rubbish" ? "<html>" : text]);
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

it.each<[string, Trouble, Step[], string[], { gems: number; error?: boolean }]>([
  ["without any trouble", {}, [], ["one", "two"], { gems: 7 }],
  ["without a network", { server: "away" }, [], ["phone: one", "phone: two"], { gems: 9 }],
  ["without a network or a voice", { server: "away", hasOwnVoice: false }, [], [], { gems: 9, error: true }],
  ["without a network, online only", { server: "away", mode: "online" }, [], [], { gems: 9, error: true }],
  ["with rubbish for sounds", { server: "rubbish" }, [], ["phone: one", "phone: two"], { gems: 9 }],
  ["a slow server", { server: "slow" }, [answer, answer, answer], ["one", "two"], { gems: 7 }],
  ["only what is wanted after quick taps", { server: "slow" }, [next, answer], ["two"], { gems: 8 }],
  ["nothing after a pause, whatever still comes", { server: "slow" }, [pause, answer], [], { gems: 9 }],
  ["nothing into a call", { callDuring: "one" }, [], ["one"], { gems: 9 }],
  ["on after a call", { callDuring: "two" }, [resume], ["one", "two", "two"], { gems: 8 }],
])("reads %s", async (_, trouble, steps, heard, { gems, error = false }) => {
  const scene = setUp(trouble);
  scene.player.setPlaylist("Deck", [1, 2] as CardId[]);
  await settle();
  for (const step of steps) {
    step(scene);
    await settle();
  }
  expect(scene.heard).toEqual(heard);
  expect(scene.world).toEqual({ gems, voices: 0, mostVoices: heard.length > 0 ? 1 : 0 });
  const { isPlaying, error: shown } = scene.player.getState();
  expect({ isPlaying, error: shown !== undefined }).toEqual({ isPlaying: false, error });
});
