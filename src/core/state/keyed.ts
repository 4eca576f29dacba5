import { atomFamily } from "jotai-family";

/** One atom for each key: `deckStats(deckId)`. Keys are plain values, or objects with the same members. */
export function keyed<Key, Made>(create: (key: Key) => Made): (key: Key) => Made {
  const family = atomFamily((text: string) => create(JSON.parse(text) as Key) as never) as unknown as (
    text: string,
  ) => Made;
  return (key) => family(JSON.stringify(key));
}
