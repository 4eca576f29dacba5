import type { HttpBindings } from "@hono/node-server";
import type { Context, Hono } from "hono";
import { bodyLimit } from "hono/body-limit";
import { streamSSE } from "hono/streaming";
import * as v from "valibot";
import { apiBase, type Endpoint } from "../../src/core/net/contract/endpoint";
import type { Language } from "../../src/core/text/Text";
import { whoAsks } from "../turns/whoAsks";
import type { Channels } from "./Channels";
import { fileOfForm } from "./fileOfForm";
import { badRequest, loginExpired, tooLarge } from "./Refusal";
import { type Arrival, Shares } from "./Shares";

export type AccountId = number & { readonly of?: "account" };
export type LoginId = number & { readonly of?: "login" };

export interface SignedIn {
  readonly accountId: AccountId;
  /** One for each phone. */
  readonly loginId: LoginId;
}

/** Who asks. */
export interface Caller extends Partial<SignedIn> {
  /** The network address, or nothing where it is unknown. Many people may share one. */
  readonly address: string;
  readonly language: Language;
  header(name: string): string | undefined;
}

type CallerOf<Asked> = Asked extends { readonly needsLogin: true } ? Caller & SignedIn : Caller;

/** What the server can tell about a request before anybody has looked inside. */
export interface CallerReader {
  /** Fails with `loginExpired` where the request brings a login that no longer holds. */
  loginOf(context: Context): Promise<SignedIn | undefined>;
  /** Whether the phone was not signed out since it got its access token. */
  isOpen(login: SignedIn): Promise<boolean>;
  addressOf(context: Context): string;
}

/** One event of a stream. The data are a text, or what becomes JSON. */
export interface StreamEvent {
  readonly event?: string;
  readonly data: unknown;
}

/** A connection on which nothing moves is cut somewhere on its way. */
const signOfLifeMs = 5000;

const megabyte = 1024 * 1024;

/** Where subjects say what they answer. */
export class Api {
  /** Paths whose turn is not the usual one. */
  readonly turns = new Map<string, Endpoint["turn"]>();
  /** Paths that take files. Nothing reads them before it is known who sends them. */
  readonly filePaths = new Set<string>();
  /** In bytes: a file is in memory while it arrives, and some networks are slow. */
  private readonly files = new Shares({
    share: 40 * megabyte,
    network: 200 * megabyte,
    whole: 300 * megabyte,
  });
  private readonly streams = new Shares({ share: 12 });
  /** What subjects do by themselves, called once when their data are there. */
  readonly begins: (() => void)[] = [];

  constructor(
    /** For answers of another form than an endpoint's: uploads, streams. Paths begin with the API's base. */
    readonly http: Hono,
    private readonly reader: CallerReader,
    /** For conversations that stay open. */
    readonly channels: Channels,
  ) {}

  /** Answers with what the handler returns, or with the `Refusal` that it throws. */
  answer<const Asked extends Endpoint>(
    asked: Asked,
    handler: (
      request: v.InferOutput<Asked["request"]>,
      caller: CallerOf<Asked>,
    ) => Promise<v.InferInput<Asked["data"]>> | v.InferInput<Asked["data"]>,
  ) {
    this.turns.set(apiBase + asked.path, asked.turn);
    this.http.on(asked.method, apiBase + asked.path, async (context) => {
      const { request, caller } = await this.read(context, asked);
      const data = await handler(request, caller);
      return context.json({ code: 0, message: "", data: data ?? null });
    });
  }

  /** Answers with an event stream. A `Refusal` before it begins is an envelope, as everywhere. */
  stream<const Asked extends Endpoint>(
    asked: Asked,
    handler: (
      request: v.InferOutput<Asked["request"]>,
      caller: CallerOf<Asked>,
    ) => Promise<AsyncIterable<StreamEvent | undefined>>,
  ) {
    this.http.on(asked.method, apiBase + asked.path, async (context) => {
      const { request, caller } = await this.read(context, asked);
      const leave = this.streams.take(whoAsks());
      const events = await handler(request, caller).catch((error) => {
        leave();
        throw error;
      });
      // A proxy would wait for the end otherwise.
      context.header("X-Accel-Buffering", "no");
      return streamSSE(context, async (stream) => {
        const alive = setInterval(() => stream.write(":\n\n"), signOfLifeMs);
        try {
          for await (const next of events) {
            if (stream.aborted) return;
            if (!next) continue;
            const { event, data } = next;
            await stream.writeSSE({ event, data: typeof data === "string" ? data : JSON.stringify(data) });
          }
        } finally {
          clearInterval(alive);
          leave();
        }
      });
    });
  }

  /** Answers a form that brings a `file`. Whoever may send none is refused before any of it is read. */
  receive<const Asked extends Endpoint>(
    asked: Asked,
    { largest, admit }: { largest: number; admit: (caller: CallerOf<Asked>) => Promise<void> },
    handler: (file: File, caller: CallerOf<Asked>) => Promise<v.InferInput<Asked["data"]>>,
  ) {
    const path = apiBase + asked.path;
    this.filePaths.add(path);
    // The form around the file takes some room, too.
    const maxSize = largest + 64 * 1024;
    const refuse = () => {
      throw tooLarge();
    };
    this.http.on(asked.method, path, async (context) => {
      const caller = (await this.callerOf(context, asked)) as CallerOf<Asked>;
      await admit(caller);
      const size = Number(context.req.header("content-length") ?? maxSize);
      if (size > maxSize) throw tooLarge();
      const leave = this.files.take(whoAsks(), size, arrivalOf(context, size));
      try {
        await bodyLimit({ maxSize, onError: refuse })(context, async () => {});
        const file = await fileOfForm(context.req).catch(() => undefined);
        if (!file) throw badRequest("file");
        if (file.size > largest) throw tooLarge();
        return context.json({ code: 0, message: "", data: await handler(file, caller) });
      } finally {
        leave();
      }
    });
  }

  private async read<Asked extends Endpoint>(context: Context, asked: Asked) {
    const caller = await this.callerOf(context, asked);
    const input = asked.method === "GET" ? context.req.query() : await bodyOf(context);
    // One fault is enough: thousands take a second to find.
    const request = v.safeParse(asked.request, withPathValues(input, context.req.param()), {
      abortEarly: true,
    });
    if (!request.success) throw badRequest(v.getDotPath(request.issues[0]) ?? "?");
    return {
      request: request.output as v.InferOutput<Asked["request"]>,
      caller: caller as CallerOf<Asked>,
    };
  }

  async callerOf(
    context: Context,
    { path, needsLogin }: Pick<Endpoint, "path" | "needsLogin">,
  ): Promise<Caller> {
    // Whoever is about to sign in or out may well bring a login that no longer holds.
    const login = path.startsWith("/auth/") ? undefined : await this.reader.loginOf(context);
    if (needsLogin && !login) throw loginExpired();
    // Reading may go on for as long as the access token holds, and asks no database.
    if (login && context.req.method !== "GET" && !(await this.reader.isOpen(login))) throw loginExpired();
    return {
      ...login,
      address: this.reader.addressOf(context),
      language: languageOf(context),
      header: (name) => context.req.header(name),
    };
  }
}

/** Node ends a request that is not here by then. */
const longestArrivalMs = 300_000;
/** Before that, nobody can tell how fast a network is. */
const shortestArrivalMs = 2000;

/** Whoever promises much and sends little would keep all others out. */
function arrivalOf({ env }: Context, size: number): Arrival | undefined {
  const incoming = (env as Partial<HttpBindings> | undefined)?.incoming;
  if (!incoming) return undefined;
  const begin = performance.now();
  const before = incoming.socket.bytesRead;
  return {
    isLate() {
      if (incoming.complete) return false;
      const ms = performance.now() - begin;
      if (ms < shortestArrivalMs) return undefined;
      return (incoming.socket.bytesRead - before) / ms < size / longestArrivalMs;
    },
    giveUp: () => incoming.destroy(),
  };
}

/** What stands in the path holds over what stands elsewhere. */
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
