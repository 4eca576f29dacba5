import { expect, it } from "vitest";
import type { CardId } from "../../../core/db/ids";
import { CardAudioPlayer } from "./CardAudioPlayer";
import type { CardAudioSegment } from "./CardAudioTrack";

const speech = (text: string, isBackSide = false): CardAudioSegment => ({
  kind: "speech",
  text,
  isBackSide,
  estimatedMs: 1000,
});

/** A player for cards 1 to 3. Card 1 is "1a", a pause and "1b". Sounds last until the test ends them. */
function setUp({ gems = 9, isOnline = true, broken = "none" } = {}) {
  const heard: string[] = [];
  const sounding = new Map<string, () => void>();
  const unlocked = new Set<CardId>();
  const deleted = new Set<CardId>();
  const edited = new Map<CardId, string>();
  const account = { gems };
  const sound = (name: string, signal: AbortSignal) =>
    new Promise<void>((resolve, reject) => {
      if (broken === "all" || name === broken) return reject(new Error("No sound"));
      heard.push(name);
      const end = () => {
        sounding.delete(name);
        resolve();
      };
      sounding.set(name, end);
      signal.addEventListener("abort", end);
    });
  const player = new CardAudioPlayer({
    loadTrack: async (cardId) =>
      deleted.has(cardId)
        ? undefined
        : {
            cardId,
            frontText: "",
            backText: "",
            segments: [
              speech(edited.get(cardId) ?? `${cardId}a`),
              { kind: "pause", isBackSide: false, estimatedMs: 1000 },
              speech(`${cardId}b`, true),
            ],
          },
    areGone: async (cardIds) => cardIds.every((id) => deleted.has(id)),
    async speak({ text }, signal) {
      await sound(text, signal);
      return isOnline && !signal.aborted;
    },
    playFile: sound,
    playSilence: async () => {},
    fetchVoice: async () => isOnline,
    isUnlocked: (cardId) => unlocked.has(cardId),
    hasGem: () => account.gems > 0,
    unlock(cardId) {
      account.gems -= 1;
      unlocked.add(cardId);
    },
  });
  const settle = () => new Promise((resolve) => setTimeout(resolve));
  return {
    player,
    heard,
    deleted,
    edited,
    account,
    settle,
    sounding: () => [...sounding.keys()],
    async endSound() {
      for (const end of [...sounding.values()]) end();
      await settle();
    },
  };
}

type Scene = ReturnType<typeof setUp>;
type Step = (scene: Scene) => unknown;

const end: Step = ({ endSound }) => endSound();
const does =
  (action: "pause" | "resume" | "next" | "previous" | "cyclePlayMode" | "close"): Step =>
  ({ player }) => {
    player[action]();
  };
const settle: Step = (scene) => scene.settle();

it.each<[string, Parameters<typeof setUp>[0], Step[], string, { playing: boolean; gems: number }]>([
  ["card after card", {}, [end, end, end], "1a 1b 2a 2b", { playing: true, gems: 7 }],
  ["the list once", {}, [end, end, end, end, end, end], "1a 1b 2a 2b 3a 3b", { playing: false, gems: 6 }],
  ["nothing while it is paused", {}, [does("pause"), settle, end], "1a", { playing: false, gems: 9 }],
  [
    "the same words again after a pause",
    {},
    [does("pause"), does("resume"), settle],
    "1a 1a",
    { playing: true, gems: 9 },
  ],
  [
    "only the last card after quick taps",
    {},
    [does("next"), does("next"), settle],
    "1a 3a",
    { playing: true, gems: 9 },
  ],
  ["the last card before the first", {}, [does("previous"), settle], "1a 3a", { playing: true, gems: 9 }],
  [
    "the list again in a loop",
    {},
    [does("cyclePlayMode"), does("previous"), settle, end, end],
    "1a 3a 3b 1a",
    { playing: true, gems: 8 },
  ],
  ["on after a broken sound", { broken: "1a" }, [end], "1b 2a", { playing: true, gems: 8 }],
  [
    "nothing if all cards fail, and stops",
    { broken: "all", isOnline: false },
    [does("cyclePlayMode"), does("previous"), settle],
    "",
    { playing: false, gems: 9 },
  ],
  [
    "the phone's own voice for free",
    { isOnline: false, gems: 0 },
    [end],
    "1a 1b",
    { playing: true, gems: 0 },
  ],
  ["no online voice without a gem", { gems: 1 }, [end, end], "1a 1b", { playing: false, gems: 0 }],
  ["nothing after it is closed", {}, [does("close"), settle], "1a", { playing: false, gems: 9 }],
])("plays %s", async (_, setup, steps, heard, { playing, gems }) => {
  const scene = setUp(setup);
  scene.player.setPlaylist("Deck", [1, 2, 3] as CardId[]);
  await scene.settle();
  for (const step of steps) {
    await step(scene);
    expect(scene.sounding().length).toBeLessThanOrEqual(1);
  }
  expect(scene.heard.join(" ")).toBe(heard);
  expect(scene.player.getState().isPlaying).toBe(playing);
  expect(scene.sounding()).toHaveLength(Number(playing));
  expect(scene.account.gems).toBe(gems);
});

it.each([4, 8])("returns to the first card that could not be played (%i)", async (start) => {
  const { player, settle: wait } = setUp({ broken: "all", isOnline: false });
  player.setPlaylist("Deck", [1, 2, 3, 4, 5, 6, 7, 8, 9] as CardId[], start);
  await wait();
  await wait();
  const { currentIndex, isPlaying, error } = player.getState();
  expect([currentIndex, isPlaying, error !== undefined]).toEqual([start, false, true]);
});

it("skips deleted cards, and closes when all of its cards are deleted", async () => {
  const { player, deleted, settle: wait, endSound, heard } = setUp();
  const cards = [1, 2, 3] as CardId[];
  player.setPlaylist("Deck", cards);
  await wait();
  deleted.add(cards[1]!);
  await endSound();
  await endSound();
  expect(heard).toEqual(["1a", "1b", "3a"]);
  for (const card of cards) deleted.add(card);
  await endSound();
  await endSound();
  expect(player.getState().playlist).toEqual([]);
});

it("reads an edited card in its new version after a pause, and shows it before", async () => {
  const { player, edited, settle: wait, heard } = setUp();
  player.setPlaylist("Deck", [1, 2] as CardId[]);
  await wait();
  player.pause();
  edited.set(1 as CardId, "new");
  player.refresh();
  await wait();
  expect(player.getState().track?.segments[0]).toMatchObject({ text: "new" });
  edited.set(1 as CardId, "newer");
  player.resume();
  await wait();
  expect(heard).toEqual(["1a", "newer"]);
});

it("pauses when another player starts", async () => {
  const [first, second] = [setUp(), setUp()];
  for (const { player, settle: wait } of [first, second]) {
    player.setPlaylist("Deck", [1] as CardId[]);
    await wait();
  }
  expect([first, second].map(({ sounding }) => sounding())).toEqual([[], ["1a"]]);
});
