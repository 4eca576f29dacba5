import { existsSync } from "node:fs";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { GameAudioService } from "./GameAudioService";
import { fileOfCue, gameCues } from "./gameCues";

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);
const never = () => new Promise<never>(() => {});

/** Simulates a phone on which each sound takes a second. */
function phone({ hasVoice = true, hasEffects = true, play = async () => 1000, speak = async () => {} } = {}) {
  const played: string[] = [];
  const effects = {
    stop: () => {},
    play(file: string): Promise<number> {
      played.push(file.replace(/^game\/|\.mp3$/g, ""));
      return play();
    },
  };
  const service = new GameAudioService({
    effects,
    announcer: effects,
    settings: () => ({ hasVoice, hasEffects, language: "en" }),
    requestFocus: () => {},
    voice: {
      languages: async () => ["en-GB"],
      engine: async () => "",
      speak(passage) {
        played.push(`“${passage.text}”`);
        return speak();
      },
    },
  });
  return { played, service };
}

it("has a file for every cue", () => {
  const missing = gameCues.filter((cue) => !existsSync(`public/sound/${fileOfCue(cue)}`));
  expect(missing).toEqual([]);
  expect(gameCues).toHaveLength(28);
});

it.each([
  [{}, ["tone_wrong", "“Wrong”", "“Your turn”"]],
  [{ hasVoice: false }, ["tone_wrong", "wrong", "go"]],
  [{ hasEffects: false }, ["“Wrong”", "“Your turn”"]],
  [{ hasVoice: false, hasEffects: false }, []],
  [
    { speak: () => Promise.reject(new Error("no voice")) },
    ["tone_wrong", "“Wrong”", "wrong", "“Your turn”", "go"],
  ],
])("plays what the settings and the phone allow: %o", async (settings, expected) => {
  const { played, service } = phone(settings);
  await pass(0);
  service.announce(["wrong", "yourTurn"], "toneWrong");
  await pass(10_000);
  expect(played).toEqual(expected);
});

it.each([
  ["a sound that never begins", { play: never }],
  ["a voice that never ends", { speak: never }],
])("continues after %s", async (_, broken) => {
  const { played, service } = phone(broken);
  await pass(0);
  service.announce("correct", "toneCorrect");
  await pass(9000);
  service.announce("yourTurn");
  await pass(0);
  expect(played.at(-1)).toBe("“Your turn”");
});

it("skips outdated announcements, and all of them once the match is left", async () => {
  const { played, service } = phone({ hasVoice: false });
  service.announce("correct");
  await pass(0);
  service.announce("timeout");
  service.announce("yourTurn");
  await pass(5000);
  expect(played).toEqual(["correct", "go"]);
  service.announce(["gameOver", "victory"], "settlementVictory");
  await pass(0);
  service.stop();
  await pass(5000);
  expect(played.slice(2)).toEqual(["settlement_victory"]);
});
