import { joinSpeech } from "../../core/text/joinSpeech";

const isSame = (one: string, other: string) => one.toLowerCase() === other.toLowerCase();

/**
 * What one sentence sounds like. Some Android phones tell it again with each new word, as results of their own: "how",
 * "how are", "how are you".
 */
export function sentenceHeard(results: readonly string[]): string {
  return results
    .map((result) => result.trim())
    .reduce((said, next) => (isSame(next.slice(0, said.length), said) ? next : joinSpeech(said, next)), "");
}
