import { type AiDifficulty, firstAiUid } from "../../../src/core/net/contract/game";
import type { Uid } from "./GameRoom";

/** How good the server's own players are, and how long they think. */
export const aiLevels: Readonly<
  Record<AiDifficulty, { readonly knows: number; readonly thinksMs: readonly [number, number] }>
> = {
  easy: { knows: 0.45, thinksMs: [5000, 10_000] },
  medium: { knows: 0.65, thinksMs: [3500, 8000] },
  hard: { knows: 0.85, thinksMs: [2000, 5000] },
};

/** Names that say what they are in both languages. */
export const aiNames = ["AI Momo", "AI Kiko", "AI Lulu", "AI Nana", "AI Bobo", "AI Toto"];

/** Names nobody who plays: a team that fails has lost against the deck. */
export const theDeck: Uid = firstAiUid;

export const aiUid = (index: number): Uid => theDeck + 1 + index;
