import * as v from "valibot";
import { ApiException, networkErrorCodes } from "../../core/net/ApiException";
import { apiClientProvider } from "../../core/net/apiClientProvider";
import { aiCodes, chatEvent, chatStream } from "../../core/net/contract/ai";
import type { ServerResponse, Timeouts } from "../../core/net/ServerResponse";
import { atom } from "../../core/state/atom";
import { clockProvider } from "../../core/state/services";
import { isJsonMap } from "../../core/text/JsonCodec";
import { stripThinking } from "../../core/text/stripThinking";
import { throttle } from "../../core/text/throttle";
import { economyDay } from "../economy/economyDay";
import { syncFromServer } from "../economy/syncFromServer";
import { type AnswerTarget, withIdempotencyKey } from "./pendingRequests";
import { texts } from "./texts";

export interface AiMessage {
  readonly role: "system" | "user" | "assistant";
  readonly content: string;
}

export interface AiQuestion {
  readonly messages: readonly AiMessage[];
  /** The chat that the question belongs to, if any. */
  readonly chat?: {
    /** The chat's id on this phone. */
    readonly clientId: string;
    readonly noteId: number;
    readonly promptId: string;
    readonly title?: string;
  };
  /** Where the answer goes if the app is closed before it arrives. */
  readonly target?: AnswerTarget;
  /** Only fetches the answer to an earlier request, and never starts a new one. */
  readonly isAgain?: boolean;
  /** Called with the whole text so far while the answer grows. */
  readonly onText?: (text: string) => void;
  /** Stores the answer. If that fails, a retry gets the same answer and is not charged again. */
  readonly keep?: (answer: string) => Promise<void>;
  /** Also cancels the request on the server. If a good part has been read, it is charged and returned. */
  readonly signal?: AbortSignal;
}

/** The server sends a keep-alive every five seconds until the first word. */
const aiTimeouts: Timeouts = { response: 45_000, chunk: 15_000 };

/** In milliseconds, between updates of a growing answer: fast enough to read along. */
export const textPace = 100;

const retryDelaysMs = [1000, 3000, 6000, 10_000];

/**
 * Asks the AI and returns the whole answer, or throws an `ApiException`. The server keeps writing after a
 * lost connection, so a retry fetches the same answer.
 */
export const askAi = atom(null, (get, set, question: AiQuestion): Promise<string> => {
  const client = get(apiClientProvider);
  const { messages, chat, target, isAgain, signal, onText, keep } = question;
  return withIdempotencyKey({ get, set }, { content: messages, target, signal }, async (request) => {
    const send = () =>
      client.open({
        method: "POST",
        path: chatStream.path,
        body: {
          request_id: request.id,
          date: economyDay(get),
          messages,
          ...(isAgain && { is_again: true }),
          ...(chat && {
            client_id: chat.clientId,
            note_id: chat.noteId,
            prompt_id: chat.promptId,
            ...(chat.title && { title: chat.title }),
          }),
        },
        timeouts: aiTimeouts,
        signal,
      });
    const store = async (text: string) => {
      void set(syncFromServer);
      updates.stop();
      onText?.(text);
      await keep?.(text);
      return text;
    };
    const updates = throttle((text: string) => onText?.(text), { ms: textPace, now: get(clockProvider).now });
    try {
      let longest = "";
      for (let attempt = 0; ; attempt += 1) {
        try {
          const text = await readAnswer(await send(), (part) => {
            // After a retry, the answer arrives again from its start. The longer text stays on the screen.
            if (part.length <= longest.length) return;
            longest = part;
            const visibleText = stripThinking(part);
            if (visibleText) updates.next(visibleText);
          });
          return await store(text);
        } catch (error) {
          const part = stripThinking(longest).trimEnd();
          if (part && signal?.aborted && (await request.isPaid)) return await store(`${part}…`);
          // If no text has arrived yet, the learner sees the error at once.
          if (!longest || attempt >= retryDelaysMs.length) throw error;
          await request.retry(error, retryDelaysMs[attempt]);
        }
      }
    } finally {
      updates.stop();
    }
  });
});

/** Reads an event stream to its end. Throws if it stops before `[DONE]`, or has no text by then. */
async function readAnswer(response: ServerResponse, onText: (text: string) => void): Promise<string> {
  let text = "";
  for await (const data of response.events()) {
    if (data.trim() === "[DONE]") {
      const answer = stripThinking(text);
      if (!answer.trim()) throw new ApiException(aiCodes.failed, texts.noAnswer);
      return answer;
    }
    const event = v.safeParse(chatEvent, parseObject(data));
    if (!event.success) continue;
    const { content, error, code } = event.output;
    if (error !== undefined) throw new ApiException(code ?? aiCodes.failed, error || texts.unknownError);
    if (!content) continue;
    text += content;
    onText(text);
  }
  throw new ApiException(networkErrorCodes.noConnection, texts.brokenOff);
}

function parseObject(text: string): unknown {
  try {
    const value = JSON.parse(text);
    return isJsonMap(value) ? value : undefined;
  } catch {
    return undefined;
  }
}
