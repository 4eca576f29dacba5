import { type AiDifficulty, firstAiUid } from "../../../src/core/net/contract/game";
import type { Uid } from "./GameRoom";

/** For each level, how often an AI player is right and how long it takes to answer. */
export const aiLevels: Readonly<
  Record<AiDifficulty, { readonly accuracy: number; readonly answerMs: readonly [number, number] }>
> = {
  easy: { accuracy: 0.45, answerMs: [5000, 10_000] },
  medium: { accuracy: 0.65, answerMs: [3500, 8000] },
  hard: { accuracy: 0.85, answerMs: [2000, 5000] },
};

/** The names tell in both languages that this is an AI. No match has more seats than names. */
export const aiNames = ["AI Momo", "AI Kiko", "AI Lulu", "AI Nana", "AI Bobo", "AI Toto"];

/** The id of the winner if a team loses. No player has it. */
export const theDeck: Uid = firstAiUid;

export const aiUid = (index: number): Uid => theDeck + 1 + index;
