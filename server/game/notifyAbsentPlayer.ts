import type { Language } from "../../src/core/text/Text";
import type { Database } from "../database/openDatabase";
import { notify } from "../support/notify";
import type { SupportTables } from "../support/tables";

interface AbsentPlayer {
  readonly accountId: number;
  readonly language: Language;
  readonly hasWon: boolean;
  /** False if the player was away for so long that the match was forfeit. */
  readonly hasStayed: boolean;
  readonly xp: number;
  readonly now: number;
}

const titles = {
  zh: { type_label: "对战结果", title: "对局已在你离开时结束" },
  en: { type_label: "Game result", title: "Your game ended without you" },
};

function describeResult({ hasWon, hasStayed, xp }: AbsentPlayer) {
  if (!hasStayed)
    return {
      zh: "你离开得太久，本局视为弃权：开局消耗的宝石不予返还，也没有经验。",
      en: "You were away too long, so this match counts as a forfeit. Your gems aren't refunded and you earn no XP.",
    };
  return hasWon
    ? { zh: `你赢了这一局，获得 ${xp} 经验。`, en: `You won and earned ${xp} XP.` }
    : { zh: `这一局你没有赢，获得 ${xp} 经验。`, en: `You didn't win this one, but you earned ${xp} XP.` };
}

/** Notifies a player who was disconnected when the match ended. */
export async function notifyAbsentPlayer(database: Database<SupportTables>, player: AbsentPlayer) {
  const { accountId, language, now } = player;
  await notify(database, {
    ...titles[language],
    to: { account_id: accountId },
    category: "social",
    content: describeResult(player)[language],
    icon: "zap",
    now,
  });
}
