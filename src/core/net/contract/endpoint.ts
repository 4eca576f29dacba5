import * as v from "valibot";

/** Where the API begins on the server; the paths of all endpoints lie below it. */
export const apiBase = "/api/v1";

/** One thing that the server does for the app. Both sides import it, so neither drifts from the other. */
export interface Endpoint<
  Request extends v.GenericSchema = v.GenericSchema,
  Data extends v.GenericSchema = v.GenericSchema,
> {
  readonly method: "GET" | "POST";
  /** A part such as `:deck_id` stands for that member of the request. */
  readonly path: `/${string}`;
  /** What is asked: the query of a GET, the JSON body of a POST. The server checks it on arrival. */
  readonly request: Request;
  /** What comes back. The app checks it on arrival. */
  readonly data: Data;
  /** Whoever is not signed in gets the answer that their login has expired. */
  readonly needsLogin?: boolean;
  /**
   * Where many ask at once, `first` is what belongs to something that has begun, and `last` what nobody waits for. Whoever
   * would wait too long is told to come again: see `ApiClient`.
   */
  readonly turn?: "first" | "last";
}

export function endpoint<
  const Definition extends Omit<Endpoint, "request" | "data">,
  Request extends v.GenericSchema = v.GenericSchema<unknown>,
  Data extends v.GenericSchema = v.GenericSchema<unknown>,
>(definition: Definition & { request?: Request; data?: Data }) {
  return { request: v.unknown(), data: v.unknown(), ...definition } as Definition & {
    request: Request;
    data: Data;
  };
}

/** The path for one request: with its values in the places that are named for them. */
export function pathFor({ path }: Pick<Endpoint, "path">, request: unknown): string {
  const values = (request ?? {}) as Readonly<Record<string, unknown>>;
  return path.replace(/:(\w+)/g, (_, name: string) => encodeURIComponent(String(values[name])));
}

/** What every answer looks like. Older servers write `msg` in place of `message`. */
export interface Envelope {
  readonly code: number;
  readonly message: string;
  readonly data?: unknown;
}

/**
 * The codes that every subject uses. A subject's own ones begin at a thousand of their own, in its part of the
 * contract.
 */
export const apiCodes = {
  ok: 0,
  badRequest: 400,
  loginExpired: 401,
  forbidden: 403,
  notFound: 404,
  tooLarge: 413,
  tooMany: 429,
  serverError: 500,
  notReady: 503,
} as const;
