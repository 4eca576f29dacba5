import type { aiRoles } from "../../src/core/net/contract/ai";
import { isJsonMap } from "../../src/core/text/JsonForm";
import { readUpTo } from "../frame/readUpTo";
import type { AiServiceSettings } from "../settings/aiSettings";
import { noEnergy } from "./refusals";

export interface Message {
  readonly role: (typeof aiRoles)[number];
  readonly content: string;
}

/** Gives what it writes piece by piece, and fails where it breaks off. */
export type Model = (messages: readonly Message[], signal: AbortSignal) => AsyncIterable<string>;

interface Surroundings {
  fetch?: typeof fetch;
  /** In milliseconds, from the beginning. */
  patience?: { readonly firstWord: number; readonly whole: number };
}

/** A service that takes what many take at `/v1/chat/completions`, and answers with a stream. */
export function modelService(
  { url, key, model }: AiServiceSettings,
  { fetch = globalThis.fetch, patience = { firstWord: 30_000, whole: 180_000 } }: Surroundings = {},
): Model {
  async function* write(messages: readonly Message[], cancelled: AbortSignal) {
    const silent = new AbortController();
    const timer = setTimeout(() => silent.abort(), patience.firstWord);
    const tooLong = AbortSignal.timeout(patience.whole);
    const signal = AbortSignal.any([cancelled, silent.signal, tooLong]);
    try {
      const response = await fetch(url, {
        method: "POST",
        headers: { "Content-Type": "application/json", ...(key && { Authorization: `Bearer ${key}` }) },
        body: JSON.stringify({ model, messages, stream: true }),
        signal,
      });
      if (!response.ok) throw await refusalOf(response);
      for await (const { thought, text } of readCompletion(response)) {
        // Some think aloud before they say anything.
        if (thought || text) clearTimeout(timer);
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
  }
  return (messages, signal) => withoutThoughts(write(withOneSystemMessage(messages), signal));
}

async function refusalOf(response: Response): Promise<Error> {
  const text = await readUpTo(64 * 1024, response).then(
    (bytes) => Buffer.from(bytes).toString(),
    () => "",
  );
  const isEmpty = response.status === 402 || (response.status === 429 && text.includes("insufficient_quota"));
  return isEmpty ? noEnergy() : new Error(`The model's service answered with ${response.status}`);
}

/** Many models know a single one, at the beginning. */
function withOneSystemMessage(messages: readonly Message[]): Message[] {
  const isSystem = ({ role }: Message) => role === "system";
  const content = messages
    .filter(isSystem)
    .map((message) => message.content)
    .join("\n\n");
  const others = messages.filter((message) => !isSystem(message));
  return content ? [{ role: "system", content }, ...others] : others;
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
      yield { thought: Boolean(reasoning_content || reasoning), text: String(content ?? "") };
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

/** Models on a machine of one's own write down what they think before they answer. */
async function* withoutThoughts(pieces: AsyncIterable<string>): AsyncGenerator<string> {
  let before: string | undefined = "";
  for await (const piece of pieces) {
    if (before === undefined) {
      yield piece;
      continue;
    }
    before = (before + piece).replace(/^\s*<think>[\s\S]*?<\/think>/, "").trimStart();
    if (before.startsWith("<think>") || "<think>".startsWith(before)) continue;
    yield before;
    before = undefined;
  }
  if (before && !before.startsWith("<think>")) yield before;
}
