import type { aiRoles } from "../../src/core/net/contract/ai";
import { isJsonMap } from "../../src/core/text/JsonCodec";
import { readUpTo } from "../core/readUpTo";
import type { AiServiceSettings } from "../settings/aiSettings";
import { noEnergy } from "./refusals";

export interface Message {
  readonly role: (typeof aiRoles)[number];
  readonly content: string;
}

interface RequestOptions {
  readonly signal: AbortSignal;
  /** Called if the answer was cut off at the model's length limit. */
  readonly onLimit?: () => void;
}

/** Streams the model's text, maybe with thoughts: see `stripThinking`. Throws if the connection breaks. */
export type Model = (messages: readonly Message[], options: RequestOptions) => AsyncIterable<string>;

interface ServiceOptions {
  fetch?: typeof fetch;
  /** Timeouts in milliseconds, from the start of the request. */
  timeouts?: { readonly firstWord: number; readonly whole: number };
}

/** A client for the widespread API at `/v1/chat/completions`, with a streamed response. */
export function modelService(
  { url, key, model }: AiServiceSettings,
  { fetch = globalThis.fetch, timeouts = { firstWord: 100_000, whole: 180_000 } }: ServiceOptions = {},
): Model {
  return async function* write(messages, { signal: cancelSignal, onLimit }) {
    const startTimeout = new AbortController();
    const timer = setTimeout(() => startTimeout.abort(), timeouts.firstWord);
    const totalTimeout = AbortSignal.timeout(timeouts.whole);
    const signal = AbortSignal.any([cancelSignal, startTimeout.signal, totalTimeout]);
    try {
      const response = await fetch(url, {
        method: "POST",
        headers: { "Content-Type": "application/json", ...(key && { Authorization: `Bearer ${key}` }) },
        body: JSON.stringify({ model, messages: mergeMessages(messages), stream: true }),
        signal,
      });
      if (!response.ok) throw await errorOf(response);
      for await (const { thought, text, isAtLimit } of readCompletion(response)) {
        // Thoughts count as a sign of life, because some models think for long before they answer.
        if (thought || text) clearTimeout(timer);
        if (isAtLimit) onLimit?.();
        if (text) yield text;
      }
    } catch (error) {
      if (startTimeout.signal.aborted)
        throw new Error("The model's service did not start its answer in time");
      if (totalTimeout.aborted) throw new Error("The model's answer took too long");
      // The message of a network error may contain the address or the key.
      if (error instanceof TypeError) {
        const { cause } = error as { cause?: { code?: string } };
        throw new Error(
          `The model's service cannot be reached, or has closed the connection (${cause?.code ?? "?"})`,
        );
      }
      throw error;
    } finally {
      clearTimeout(timer);
    }
  };
}

async function errorOf(response: Response): Promise<Error> {
  const text = await readUpTo(64 * 1024, response).then(
    (bytes) => Buffer.from(bytes).toString(),
    () => "",
  );
  const hasNoCredit =
    response.status === 402 || (response.status === 429 && text.includes("insufficient_quota"));
  return hasNoCredit ? noEnergy() : new Error(`The model's service responded with status ${response.status}`);
}

/** Merges messages: many models accept only one system message, and expect the other roles to alternate. */
function mergeMessages(messages: readonly Message[]): Message[] {
  const isSystem = ({ role }: Message) => role === "system";
  const merged: Message[] = [];
  for (const { role, content } of [
    ...messages.filter(isSystem),
    ...messages.filter((message) => !isSystem(message)),
  ]) {
    const previous = merged.at(-1)?.role === role ? merged.pop()! : undefined;
    merged.push({ role, content: previous ? `${previous.content}\n\n${content}` : content });
  }
  return merged;
}

async function* readCompletion(response: Response) {
  const decoder = new TextDecoder();
  let incompleteLine = "";
  let isFinished = false;
  for await (const bytes of response.body ?? []) {
    const lines = (incompleteLine + decoder.decode(bytes, { stream: true })).split(/\r?\n/);
    incompleteLine = lines.pop()!;
    for (const line of lines) {
      if (!line.startsWith("data:")) continue;
      const data = line.slice(5).trim();
      if (data === "[DONE]") return;
      const event = readEvent(data);
      if (!isJsonMap(event)) continue;
      if (event.error) throw new Error("The model's service reported an error during its answer");
      const [choice] = Array.isArray(event.choices) ? event.choices : [];
      if (choice?.finish_reason) isFinished = true;
      const { content, reasoning_content, reasoning } = choice?.delta ?? {};
      yield {
        thought: Boolean(reasoning_content || reasoning),
        text: String(content ?? ""),
        isAtLimit: choice?.finish_reason === "length",
      };
    }
  }
  if (!isFinished) throw new Error("The model's service closed the connection before the end of its answer");
}

function readEvent(data: string): unknown {
  try {
    return JSON.parse(data);
  } catch {
    // The error of `JSON.parse` would quote the learner's text.
    throw new Error("The model's service sent invalid JSON");
  }
}
