import * as v from "valibot";
import { isJsonMap } from "../../text/JsonForm";

/** What one side of a channel may say: the data of each action. */
export type Messages = Readonly<Record<string, v.GenericSchema>>;

/**
 * A conversation with the server that stays open: each text is one JSON object `{ action, data }`. Both sides import it,
 * as they do with an endpoint.
 */
export interface Channel<
  Query extends v.GenericSchema = v.GenericSchema,
  FromApp extends Messages = Messages,
  FromServer extends Messages = Messages,
> {
  readonly path: `/${string}`;
  /** What stands in its address. Browsers can send no headers, so whoever must be known brings a ticket here. */
  readonly query: Query;
  readonly fromApp: FromApp;
  readonly fromServer: FromServer;
}

export const channel = <Query extends v.GenericSchema, FromApp extends Messages, FromServer extends Messages>(
  definition: Channel<Query, FromApp, FromServer>,
) => definition;

/** As it arrives. */
export type MessageOf<Kinds extends Messages> = {
  readonly [Action in keyof Kinds & string]: {
    readonly action: Action;
    readonly data: v.InferOutput<Kinds[Action]>;
  };
}[keyof Kinds & string];

/** As it is sent. */
export type SentMessage<Kinds extends Messages> = {
  readonly [Action in keyof Kinds & string]: {
    readonly action: Action;
    readonly data: v.InferInput<Kinds[Action]>;
  };
}[keyof Kinds & string];

const envelope = v.object({ action: v.string(), data: v.optional(v.custom(isJsonMap), {}) });

/** Nothing where it cannot be read, or is of a kind that this version does not know. */
export function readMessage<Kinds extends Messages>(
  kinds: Kinds,
  text: string,
): MessageOf<Kinds> | undefined {
  const said = v.safeParse(v.pipe(v.string(), v.parseJson(), envelope), text);
  if (!said.success || !Object.hasOwn(kinds, said.output.action)) return undefined;
  const data = v.safeParse(kinds[said.output.action]!, said.output.data, { abortEarly: true });
  return data.success ? ({ action: said.output.action, data: data.output } as MessageOf<Kinds>) : undefined;
}

/**
 * The server says so when it has nothing else to say. A browser learns of a dead network only after a minute, and cannot
 * ask: a channel that has been silent for three of these is dead.
 */
export const pulse = { text: '{"action":"pulse","data":{}}', everyMs: 5000 } as const;

/** The app ends a channel with `left` when the learner goes, and with `silent` when it has heard nothing for too long. */
export const closeCodes = { left: 1000, silent: 4000 } as const;
