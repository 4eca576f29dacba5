import * as v from "valibot";

/** The path of the API on the server. All endpoints are below it. */
export const apiBase = "/api/v1";

/** An endpoint of the server's API. App and server import the same definition, so they cannot disagree. */
export interface Endpoint<
  Request extends v.GenericSchema = v.GenericSchema,
  Data extends v.GenericSchema = v.GenericSchema,
> {
  readonly method: "GET" | "POST";
  /** A part such as `:deck_id` is replaced by that member of the request. */
  readonly path: `/${string}`;
  /** The query of a GET, or the JSON body of a POST. The server validates it. */
  readonly request: Request;
  /** The `data` of the response. The app validates it. */
  readonly data: Data;
  /** Requests without a login are refused with `loginExpired`. */
  readonly needsLogin?: boolean;
  /**
   * The priority on an overloaded server, which refuses requests that would wait too long. `high` is for
   * steps of something that has begun, `low` for what no learner waits for. `ApiClient` retries refused
   * requests.
   */
  readonly priority?: "high" | "low";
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

/** The path of one request, with its values filled in. */
export function pathFor({ path }: Pick<Endpoint, "path">, request: unknown): string {
  const values = (request ?? {}) as Readonly<Record<string, unknown>>;
  return path.replace(/:(\w+)/g, (_, name: string) => encodeURIComponent(String(values[name])));
}

/** The JSON around the data of every response. Older servers send `msg` instead of `message`. */
export interface Envelope {
  readonly code: number;
  readonly message: string;
  readonly data?: unknown;
}

/** Codes that all features share. Each feature has a range of a thousand for its own codes. */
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
