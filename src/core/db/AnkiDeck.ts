import { type DeckConfigId, type DeckId, defaultDeckConfigId } from "./ids";

export type TodayCounter = readonly [day: number, count: number] | readonly number[];

export interface AnkiDeck {
  readonly id: DeckId;
  /** The names of the ancestors and the deck itself, joined by "::". */
  readonly name: string;
  readonly mod: number;
  readonly usn: number;
  readonly desc: string;
  readonly md: boolean;
  /** 0 for a normal deck, anything else for a filtered one. */
  readonly dyn: number;
  readonly collapsed: boolean;
  readonly browserCollapsed: boolean;
  readonly extendNew: number;
  readonly extendRev: number;
  readonly conf: DeckConfigId;
  readonly newToday: TodayCounter;
  readonly revToday: TodayCounter;
  readonly lrnToday: TodayCounter;
  readonly timeToday: TodayCounter;
  readonly search?: string;
  readonly order?: number;
  readonly limit?: number;
  readonly terms?: readonly unknown[];
  readonly reschedule?: boolean;
  readonly separate?: boolean;
  readonly autoplay?: boolean;
}

export function ankiDeck(parts: Pick<AnkiDeck, "id" | "name"> & Partial<AnkiDeck>): AnkiDeck {
  return {
    mod: 0,
    usn: -1,
    desc: "",
    md: false,
    dyn: 0,
    collapsed: false,
    browserCollapsed: false,
    extendNew: 10,
    extendRev: 10,
    conf: defaultDeckConfigId,
    newToday: [0, 0],
    revToday: [0, 0],
    lrnToday: [0, 0],
    timeToday: [0, 0],
    ...parts,
  };
}
