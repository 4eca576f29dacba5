import type { aiRoles } from "../../src/core/net/contract/ai";
import { isJsonMap } from "../../src/core/text/JsonForm";
import { readUpTo } from "../frame/readUpTo";
import type { AiServiceSettings } from "../settings/aiSettings";
import { noEnergy } from "./refusals";

export interface Message {
  readonly role: (typeof aiRoles)[number];
  readonly content: string;
}

interface Asking {
  readonly signal: AbortSignal;
  /** The model had more to say than it may. */
  readonly onLimit?: () => void;
}

/** Gives what it writes piece by piece, thoughts included, and fails where it breaks off. */
export type Model = (messages: readonly Message[], asking: Asking) => AsyncIterable<string>;

interface Surroundings {
  fetch?: typeof fetch;
  /** In milliseconds, from the beginning. */
  patience?: { readonly firstWord: number; readonly whole: number };
}

/** A service that takes what many take at `/v1/chat/completions`, and answers with a stream. */
export function modelService(
  { url, key, model }: AiServiceSettings,
  { fetch = globalThis.fetch, patience = { firstWord: 100_000, whole: 180_000 } }: Surroundings = {},
): Model {
  return async function* write(messages, { signal: cancelled, onLimit }) {
    const silent = new AbortController();
    const timer = setTimeout(() => silent.abort(), patience.firstWord);
    const tooLong = AbortSignal.timeout(patience.whole);
    const signal = AbortSignal.any([cancelled, silent.signal, tooLong]);
    try {
      const response = await fetch(url, {
        method: "POST",
        headers: { "Content-Type": "application/json", ...(key && { Authorization: `Bearer ${key}` }) },
        body: JSON.stringify({ model, messages: inTurns(messages), stream: true }),
        signal,
      });
      if (!response.ok) throw await refusalOf(response);
      for await (const { thought, text, isAtLimit } of readCompletion(response)) {
        // Some think aloud before they say anything.
        if (thought || text) clearTimeout(timer);
        if (isAtLimit) onLimit?.();
        if (text) yield text;
      }
    } catch (error) {
      if (silent.signal.aborted) throw new Error("The model said nothing in time");
      if (tooLong.aborted) throw new Error("The model did not come to an end");
      // The text of a broken connection may quote the address or the key.
      if (error instanceof TypeError) {
        const { cause } = error as { cause?: { code?: string } };
        throw new Error(`The model's service cannot be reached, or broke off (${cause?.code ?? "?"})`);
      }
      throw error;
    } finally {
      clearTimeout(timer);
    }
  };
}

async function refusalOf(response: Response): Promise<Error> {
  const text = await readUpTo(64 * 1024, response).then(
    (bytes) => Buffer.from(bytes).toString(),
    () => "",
  );
  const isEmpty = response.status === 402 || (response.status === 429 && text.includes("insufficient_quota"));
  return isEmpty ? noEnergy() : new Error(`The model's service answered with ${response.status}`);
}

/** Many models know a single system message, at the beginning, and expect that those who talk take turns. */
function inTurns(messages: readonly Message[]): Message[] {
  const isSystem = ({ role }: Message) => role === "system";
  const turns: Message[] = [];
  for (const { role, content } of [
    ...messages.filter(isSystem),
    ...messages.filter((one) => !isSystem(one)),
  ]) {
    const before = turns.at(-1)?.role === role ? turns.pop()! : undefined;
    turns.push({ role, content: before ? `${before.content}\n\n${content}` : content });
  }
  return turns;
}

async function* readCompletion(response: Response) {
  const decoder = new TextDecoder();
  let rest = "";
  let isWhole = false;
  for await (const bytes of response.body ?? []) {
    const lines = (rest + decoder.decode(bytes, { stream: true })).split(/\r?\n/);
    rest = lines.pop()!;
    for (const line of lines) {
      if (!line.startsWith("data:")) continue;
      const data = line.slice(5).trim();
      if (data === "[DONE]") return;
      const event = readEvent(data);
      if (!isJsonMap(event)) continue;
      if (event.error) throw new Error("The model's service reported an error while it wrote");
      const [choice] = Array.isArray(event.choices) ? event.choices : [];
      if (choice?.finish_reason) isWhole = true;
      const { content, reasoning_content, reasoning } = choice?.delta ?? {};
      yield {
        thought: Boolean(reasoning_content || reasoning),
        text: String(content ?? ""),
        isAtLimit: choice?.finish_reason === "length",
      };
    }
  }
  if (!isWhole) throw new Error("The model's service broke off");
}

function readEvent(data: string): unknown {
  try {
    return JSON.parse(data);
  } catch {
    // The usual message quotes the text, which is the learner's.
    throw new Error("The model's service sent what is no JSON");
  }
}
