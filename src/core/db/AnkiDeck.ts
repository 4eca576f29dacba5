import {
  jsonAnything,
  jsonBoolean,
  jsonId,
  jsonInteger,
  jsonList,
  jsonObject,
  jsonText,
  required,
} from "../text/JsonCodec";
import { type DeckConfigId, type DeckId, defaultDeckConfigId } from "./ids";

/** A day number and a count. */
type TodayCounter = readonly number[];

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

const todayCounter = jsonList(jsonInteger);

export const ankiDeckJson = jsonObject(ankiDeck, {
  id: required(jsonId<DeckId>()),
  name: required(jsonText),
  mod: jsonInteger,
  usn: jsonInteger,
  desc: jsonText,
  md: jsonBoolean,
  dyn: jsonInteger,
  collapsed: jsonBoolean,
  browserCollapsed: jsonBoolean,
  extendNew: jsonInteger,
  extendRev: jsonInteger,
  conf: jsonId<DeckConfigId>(),
  newToday: todayCounter,
  revToday: todayCounter,
  lrnToday: todayCounter,
  timeToday: todayCounter,
  search: jsonText,
  order: jsonInteger,
  limit: jsonInteger,
  terms: jsonList(jsonAnything),
  reschedule: jsonBoolean,
  separate: jsonBoolean,
  autoplay: jsonBoolean,
});
