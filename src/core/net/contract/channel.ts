import * as v from "valibot";
import { isJsonMap } from "../../text/JsonCodec";

/** The messages that one side may send: the data of each action. */
export type Messages = Readonly<Record<string, v.GenericSchema>>;

/**
 * A WebSocket connection. Each message is a JSON object `{ action, data }`. App and server import the same
 * definition, as they do with an endpoint.
 */
export interface Channel<
  Query extends v.GenericSchema = v.GenericSchema,
  FromApp extends Messages = Messages,
  FromServer extends Messages = Messages,
> {
  readonly path: `/${string}`;
  /** The query of the URL. It has a ticket for authentication, since browsers cannot add headers here. */
  readonly query: Query;
  readonly fromApp: FromApp;
  readonly fromServer: FromServer;
}

export const channel = <Query extends v.GenericSchema, FromApp extends Messages, FromServer extends Messages>(
  definition: Channel<Query, FromApp, FromServer>,
) => definition;

/** As it is received. */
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

/** Returns `undefined` for invalid messages, and for actions that this version does not know. */
export function readMessage<Kinds extends Messages>(
  kinds: Kinds,
  text: string,
): MessageOf<Kinds> | undefined {
  const message = v.safeParse(v.pipe(v.string(), v.parseJson(), envelope), text);
  if (!message.success || !Object.hasOwn(kinds, message.output.action)) return undefined;
  const data = v.safeParse(kinds[message.output.action]!, message.output.data, { abortEarly: true });
  return data.success
    ? ({ action: message.output.action, data: data.output } as MessageOf<Kinds>)
    : undefined;
}

/**
 * The server's heartbeat. Browsers notice a dead network only after a minute, and cannot send a ping. Without
 * three heartbeats in a row, a connection counts as dead.
 */
export const heartbeat = { text: '{"action":"pulse","data":{}}', everyMs: 5000 } as const;

/** The app closes with `left` when the learner leaves, and with `silent` when heartbeats are missing. */
export const closeCodes = { left: 1000, silent: 4000 } as const;
