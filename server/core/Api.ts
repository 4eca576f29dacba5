import type { HttpBindings } from "@hono/node-server";
import type { Context, Hono } from "hono";
import { bodyLimit } from "hono/body-limit";
import { streamSSE } from "hono/streaming";
import * as v from "valibot";
import { apiBase, type Endpoint } from "../../src/core/net/contract/endpoint";
import type { Language } from "../../src/core/text/Text";
import { currentCaller } from "../queue/currentCaller";
import type { Channels } from "./Channels";
import { ConcurrencyLimit, type IncomingBody } from "./ConcurrencyLimit";
import { fileOfForm } from "./fileOfForm";
import { badRequest, loginExpired, tooLarge } from "./Refusal";

export type AccountId = number & { readonly of?: "account" };
export type LoginId = number & { readonly of?: "login" };

export interface SignedIn {
  readonly accountId: AccountId;
  /** Each phone has a login of its own. */
  readonly loginId: LoginId;
}

export interface Caller extends Partial<SignedIn> {
  /** IPv4 address or IPv6 /64 network, empty if unknown. Many people may share one. */
  readonly address: string;
  readonly language: Language;
  header(name: string): string | undefined;
}

type CallerOf<Route> = Route extends { readonly needsLogin: true } ? Caller & SignedIn : Caller;

/** Identifies the caller by headers and connection, before the body is read. */
export interface Authenticator {
  /** Throws `loginExpired` if the access token has expired or is forged. */
  loginOf(context: Context): Promise<SignedIn | undefined>;
  /** Whether the phone is still signed in. Its access token stays valid for a while after it signed out. */
  isSignedIn(login: SignedIn): Promise<boolean>;
  addressOf(context: Context): string;
}

/** A server-sent event. `data` is sent unchanged if it is a string, otherwise as JSON. */
export interface StreamEvent {
  readonly event?: string;
  readonly data: unknown;
}

/** Heartbeat of event streams: proxies and mobile networks close idle connections. */
const heartbeatMs = 5000;

const megabyte = 1024 * 1024;

/** Registers the endpoints, uploads and event streams of the server's features. */
export class Api {
  /** The priority of each path. `undefined` is the usual one. */
  readonly priorities = new Map<string, Endpoint["priority"]>();
  /** Paths of uploads. No middleware may read their bodies: `receive` first checks who sends them. */
  readonly filePaths = new Set<string>();
  /** Limits the bytes of all uploads in progress: they are in memory, for minutes on a slow network. */
  private readonly files = new ConcurrencyLimit({
    perCaller: 40 * megabyte,
    perNetwork: 200 * megabyte,
    total: 300 * megabyte,
  });
  private readonly streams = new ConcurrencyLimit({ perCaller: 12 });
  /** Callbacks that start background work. They run once, after the migrations. */
  readonly onReady: (() => void)[] = [];

  constructor(
    /** For responses other than JSON, such as files. */
    readonly http: Hono,
    private readonly authenticator: Authenticator,
    /** For WebSockets. */
    readonly channels: Channels,
  ) {}

  /** Registers an endpoint. Responds with the handler's result, or with the `Refusal` that it throws. */
  handle<const Route extends Endpoint>(
    endpoint: Route,
    handler: (
      request: v.InferOutput<Route["request"]>,
      caller: CallerOf<Route>,
    ) => Promise<v.InferInput<Route["data"]>> | v.InferInput<Route["data"]>,
  ) {
    this.priorities.set(apiBase + endpoint.path, endpoint.priority);
    this.http.on(endpoint.method, apiBase + endpoint.path, async (context) => {
      const { request, caller } = await this.read(context, endpoint);
      const data = await handler(request, caller);
      return context.json({ code: 0, message: "", data: data ?? null });
    });
  }

  /**
   * Registers an endpoint that sends server-sent events. A `Refusal` of the handler is sent as JSON. While
   * there is no event, the handler should yield `undefined` now and then: only a yield ends an aborted stream.
   */
  stream<const Route extends Endpoint>(
    endpoint: Route,
    handler: (
      request: v.InferOutput<Route["request"]>,
      caller: CallerOf<Route>,
    ) => Promise<AsyncIterable<StreamEvent | undefined>>,
  ) {
    this.http.on(endpoint.method, apiBase + endpoint.path, async (context) => {
      const { request, caller } = await this.read(context, endpoint);
      const release = this.streams.acquire(currentCaller());
      const events = await handler(request, caller).catch((error) => {
        release();
        throw error;
      });
      // Without it, reverse proxies buffer the events until the stream ends.
      context.header("X-Accel-Buffering", "no");
      return streamSSE(context, async (stream) => {
        const heartbeat = setInterval(() => stream.write(":\n\n"), heartbeatMs);
        try {
          for await (const next of events) {
            if (stream.aborted) return;
            if (!next) continue;
            const { event, data } = next;
            await stream.writeSSE({ event, data: typeof data === "string" ? data : JSON.stringify(data) });
          }
        } finally {
          clearInterval(heartbeat);
          release();
        }
      });
    });
  }

  /**
   * Registers an upload: a form with a `file`. Its body is read only after `admit`, which throws for callers
   * who may not send one.
   */
  receive<const Route extends Endpoint>(
    endpoint: Route,
    { maxSize, admit }: { maxSize: number; admit: (caller: CallerOf<Route>) => Promise<void> },
    handler: (file: File, caller: CallerOf<Route>) => Promise<v.InferInput<Route["data"]>>,
  ) {
    const path = apiBase + endpoint.path;
    this.filePaths.add(path);
    // The form's boundaries and headers come on top of the file.
    const maxFormSize = maxSize + 64 * 1024;
    const refuse = () => {
      throw tooLarge();
    };
    this.http.on(endpoint.method, path, async (context) => {
      const caller = (await this.callerOf(context, endpoint)) as CallerOf<Route>;
      await admit(caller);
      const size = Number(context.req.header("content-length") ?? maxFormSize);
      if (size > maxFormSize) throw tooLarge();
      const release = this.files.acquire(currentCaller(), size, incomingBodyOf(context, size));
      try {
        await bodyLimit({ maxSize: maxFormSize, onError: refuse })(context, async () => {});
        const file = await fileOfForm(context.req).catch(() => undefined);
        if (!file) throw badRequest("file");
        if (file.size > maxSize) throw tooLarge();
        return context.json({ code: 0, message: "", data: await handler(file, caller) });
      } finally {
        release();
      }
    });
  }

  private async read<Route extends Endpoint>(context: Context, endpoint: Route) {
    const caller = await this.callerOf(context, endpoint);
    const input = endpoint.method === "GET" ? context.req.query() : await bodyOf(context);
    // Stops at the first issue: a body with thousands of them would block the process for a second.
    const request = v.safeParse(endpoint.request, withPathValues(input, context.req.param()), {
      abortEarly: true,
    });
    if (!request.success) throw badRequest(v.getDotPath(request.issues[0]) ?? "?");
    return {
      request: request.output as v.InferOutput<Route["request"]>,
      caller: caller as CallerOf<Route>,
    };
  }

  async callerOf(
    context: Context,
    { path, needsLogin }: Pick<Endpoint, "path" | "needsLogin">,
  ): Promise<Caller> {
    // Signing in or out must also work with an expired access token.
    const login = path.startsWith("/auth/") ? undefined : await this.authenticator.loginOf(context);
    if (needsLogin && !login) throw loginExpired();
    // `isSignedIn` queries the database. GET requests do without it: a phone that was signed out can still
    // read until its access token expires.
    if (login && context.req.method !== "GET" && !(await this.authenticator.isSignedIn(login)))
      throw loginExpired();
    return {
      ...login,
      address: this.authenticator.addressOf(context),
      language: languageOf(context),
      header: (name) => context.req.header(name),
    };
  }
}

/** Node's default `requestTimeout`, after which it closes the connection. */
const maxUploadMs = 300_000;
/** Any upload may start slowly, so its speed is not judged earlier. */
const minUploadMs = 2000;

/** Detects uploads that arrive too slowly (slowloris). They would use up the memory limit for all uploads. */
function incomingBodyOf({ env }: Context, size: number): IncomingBody | undefined {
  const incoming = (env as Partial<HttpBindings> | undefined)?.incoming;
  if (!incoming) return undefined;
  const startedAt = performance.now();
  const bytesBefore = incoming.socket.bytesRead;
  return {
    isTooSlow() {
      if (incoming.complete) return false;
      const ms = performance.now() - startedAt;
      if (ms < minUploadMs) return undefined;
      return (incoming.socket.bytesRead - bytesBefore) / ms < size / maxUploadMs;
    },
    abort: () => incoming.destroy(),
  };
}

/** Values in the path override those of the query or body. */
const withPathValues = (input: unknown, values: Readonly<Record<string, string>>) =>
  Object.keys(values).length > 0 && typeof input === "object" ? { ...input, ...values } : input;

async function bodyOf(context: Context): Promise<unknown> {
  const text = await context.req.text();
  if (!text) return {};
  try {
    return JSON.parse(text);
  } catch {
    throw badRequest("JSON");
  }
}

export function languageOf(context: Context): Language {
  return /^\s*en\b/i.test(context.req.header("accept-language") ?? "") ? "en" : "zh";
}
