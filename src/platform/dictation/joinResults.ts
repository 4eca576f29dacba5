import { joinSpeech } from "../../core/text/joinSpeech";

const isSame = (one: string, other: string) => one.toLowerCase() === other.toLowerCase();

/**
 * Joins the results for one sentence. Some Android phones repeat it with each new word, as separate results:
 * "how", "how are", "how are you".
 */
export function joinResults(results: readonly string[]): string {
  return results
    .map((result) => result.trim())
    .reduce(
      (sentence, next) =>
        isSame(next.slice(0, sentence.length), sentence) ? next : joinSpeech(sentence, next),
      "",
    );
}
