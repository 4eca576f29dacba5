import type * as v from "valibot";
import type { gameChannel } from "../../src/core/net/contract/game";
import type { Language, Text } from "../../src/core/text/Text";
import { truncateText } from "../../src/core/text/truncateText";
import type { Seat } from "./room/GameRoom";

/** What the server stores of a match for each player. */
export interface GameRecord {
  readonly correct: number;
  /** How many questions the player had to answer. */
  readonly asked: number;
  readonly mistakes: readonly { readonly stem: string; readonly right: string; readonly chosen: string }[];
}

type Report = v.InferInput<(typeof gameChannel.fromServer)["game.analysis"]>;

const maxMistakes = 5;
const maxTextLength = 60;

const shorten = (text: string) => truncateText(text, maxTextLength);

export function recordOf({ correct, mistakes }: Seat): GameRecord {
  const listOptions = (options: readonly string[], indexes: readonly number[]) =>
    shorten(indexes.map((index) => options[index] ?? "?").join(" + "));
  return {
    correct,
    asked: correct + mistakes.length,
    mistakes: mistakes.slice(0, maxMistakes).map(({ question: { stem, options, correct }, answer }) => ({
      stem: shorten(stem.replaceAll("\n", " ")),
      right: listOptions(options, correct),
      chosen: listOptions(options, answer.indexes),
    })),
  };
}

const texts = {
  right: (right: string) => ({ zh: `正确答案：${right}`, en: `Correct answer: ${right}` }),
  instead: (right: string, chosen: string) => ({
    zh: `正确答案：${right}。你选了：${chosen}`,
    en: `Correct answer: ${right}. You chose: ${chosen}`,
  }),
  all: (count: number) => ({
    zh: `${count} 道题全部答对，这些内容你已经掌握了！`,
    en: count === 1 ? "You got your question right!" : `You got all ${count} questions right. You know this!`,
  }),
  some: (correct: number, asked: number) => ({
    zh: `你答了 ${asked} 道题，答对 ${correct} 道。答错的题在下面，今天再看一遍会记得更牢。`,
    en: `You got ${correct} of ${asked} questions right. Review the ones you missed today and they'll stick.`,
  }),
  allMissed: {
    zh: "这一局都没答对，没关系。下面的题今天再看一遍，会记得更牢。",
    en: "None right this time, and that's OK. Review these today and they'll stick.",
  },
  none: {
    zh: "这一局没有轮到你答题，再来一局吧！",
    en: "You didn't get a turn this time. Play another round!",
  },
} satisfies Record<string, Text | ((...values: never[]) => Text)>;

function commentOn(correct: number, asked: number): Text {
  if (asked === 0) return texts.none;
  if (correct === asked) return texts.all(asked);
  return correct === 0 ? texts.allMissed : texts.some(correct, asked);
}

/** The report that a player gets after a match, with the questions to review. */
export function reportOf({ correct, asked, mistakes }: GameRecord, language: Language): Report {
  return {
    weak_points: mistakes.map(({ stem, right, chosen }) => ({
      title: stem,
      accuracy: 0,
      comment: (chosen ? texts.instead(right, chosen) : texts.right(right))[language],
    })),
    overall_comment: [commentOn(correct, asked)[language]],
  };
}
