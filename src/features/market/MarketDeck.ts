import type * as v from "valibot";
import type { marketDeck } from "../../core/net/contract/market";
import { resolveServerUrl } from "../../core/net/serverPaths";
import { type CamelKeys, camelKeys } from "../../core/text/keyCase";
import type { Text } from "../../core/text/Text";

/** A deck that the market offers. */
export interface MarketDeck extends Omit<CamelKeys<v.InferOutput<typeof marketDeck>>, "tags"> {
  readonly tags: readonly string[];
}

export function readMarketDeck({ tags, ...answer }: v.InferOutput<typeof marketDeck>): MarketDeck {
  const deck = camelKeys(answer);
  return {
    ...deck,
    imageUrl: resolveServerUrl(deck.imageUrl),
    publisherAvatar: resolveServerUrl(deck.publisherAvatar),
    tags: parseMarketTags(tags),
  };
}

/** Parses tags. Servers send an array, an array as JSON text, or text with commas or spaces. */
export function parseMarketTags(value: unknown): string[] {
  if (Array.isArray(value)) return value.map((tag) => String(tag).trim()).filter(Boolean);
  if (typeof value !== "string") return [];
  const text = value.trim();
  if (text.startsWith("[") && text.endsWith("]")) {
    try {
      const list: unknown = JSON.parse(text);
      if (Array.isArray(list)) return parseMarketTags(list);
    } catch {
      // The text only looks like an array.
    }
  }
  const separator = !text.includes(" ") || text.includes(",") ? /[,，]/ : /\s+/;
  return text
    .split(separator)
    .map((tag) => tag.trim())
    .filter(Boolean);
}

/** Shortens large numbers. Rounds down, so that no deck seems to have more learners than it has. */
export function formatLearnerCount(count: number): Text {
  const short = (unit: number) => String(Math.floor(count / (unit / 10)) / 10);
  const en = count < 1000 ? String(count) : `${short(1000)}k`;
  return { zh: count < 10_000 ? en : `${short(10_000)}万`, en };
}
