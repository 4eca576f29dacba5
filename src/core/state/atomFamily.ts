import { atomFamily as createFamily } from "jotai-family";

/** Creates one atom per key: `deckStats(deckId)`. Keys are equal if their JSON is. */
export function atomFamily<Key, Made>(create: (key: Key) => Made): (key: Key) => Made {
  const family = createFamily((text: string) => create(JSON.parse(text) as Key) as never) as unknown as (
    text: string,
  ) => Made;
  return (key) => family(JSON.stringify(key));
}
