import * as v from "valibot";
import { ApiException, wayCodes } from "../../core/net/ApiException";
import { apiClientProvider } from "../../core/net/apiClientProvider";
import { aiCodes, chatEvent, chatStream } from "../../core/net/contract/ai";
import type { Patience, ServerAnswer } from "../../core/net/ServerAnswer";
import { atom } from "../../core/state/atom";
import { clockProvider } from "../../core/state/services";
import { isJsonMap } from "../../core/text/JsonForm";
import { paced } from "../../core/text/paced";
import { withoutThoughts } from "../../core/text/withoutThoughts";
import { economyDay } from "../economy/economyDay";
import { syncFromServer } from "../economy/syncFromServer";
import { type Errand, underOneId } from "./awaitedRequests";
import { texts } from "./texts";

export interface AiMessage {
  readonly role: "system" | "user" | "assistant";
  readonly content: string;
}

export interface AiQuestion {
  readonly messages: readonly AiMessage[];
  /** The chat that it belongs to, if any. */
  readonly chat?: {
    /** The chat's own id on this phone. */
    readonly clientId: string;
    readonly noteId: number;
    readonly promptId: string;
    readonly title?: string;
  };
  /** What is to become of the answer if the app is closed meanwhile. */
  readonly errand?: Errand;
  /** What was asked before the app was closed: it is fetched, and never begun anew. */
  readonly isAgain?: boolean;
  /** Gets all that has been written so far, as it grows. */
  readonly onText?: (text: string) => void;
  /** Stores the answer. Where that fails, asking again brings the same one, unpaid. */
  readonly keep?: (answer: string) => Promise<void>;
  /** Ends the work on the server too. A good part that has come is paid for, and is the answer then. */
  readonly signal?: AbortSignal;
}

/** Until its first word the server gives a sign of life every five seconds. */
const aiPatience: Patience = { answer: 45_000, piece: 15_000 };

/** Faster than anybody reads, and slow enough that study and typing stay smooth. */
export const textPace = 100;

const waits = [1000, 3000, 6000, 10_000];

/**
 * Asks the AI and gives back its whole answer, or fails with an `ApiException`. A connection that is lost on the way ends
 * nothing: the server goes on, and is asked for the same answer again.
 */
export const askAi = atom(null, (get, set, question: AiQuestion): Promise<string> => {
  const client = get(apiClientProvider);
  const { messages, chat, errand, isAgain, signal, onText, keep } = question;
  return underOneId({ get, set }, { asked: messages, errand, signal }, async (named) => {
    const ask = () =>
      client.open({
        method: "POST",
        path: chatStream.path,
        body: {
          request_id: named.id,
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
        patience: aiPatience,
        signal,
      });
    const store = async (text: string) => {
      void set(syncFromServer);
      shown.stop();
      onText?.(text);
      await keep?.(text);
      return text;
    };
    const shown = paced((text: string) => onText?.(text), { ms: textPace, now: get(clockProvider).now });
    try {
      let longest = "";
      for (let attempt = 0; ; attempt += 1) {
        try {
          const text = await readAnswer(await ask(), (part) => {
            // Told again from its beginning, an answer is not taken back from the screen.
            if (part.length <= longest.length) return;
            longest = part;
            const said = withoutThoughts(part);
            if (said) shown.next(said);
          });
          return await store(text);
        } catch (error) {
          const part = withoutThoughts(longest).trimEnd();
          if (part && signal?.aborted && (await named.isPaid)) return await store(`${part}…`);
          // Where nothing has begun, whoever waits would rather know.
          if (!longest || attempt >= waits.length) throw error;
          await named.retry(error, waits[attempt]);
        }
      }
    } finally {
      shown.stop();
    }
  });
});

/** Reads an event stream to its end. One that breaks off, or ends without a word, has failed. */
async function readAnswer(answer: ServerAnswer, onText: (text: string) => void): Promise<string> {
  let text = "";
  for await (const data of answer.events()) {
    if (data.trim() === "[DONE]") {
      const said = withoutThoughts(text);
      if (!said.trim()) throw nothingSaid();
      return said;
    }
    const event = v.safeParse(chatEvent, parseObject(data));
    if (!event.success) continue;
    const { content, error, code } = event.output;
    if (error !== undefined) throw new ApiException(code ?? aiCodes.failed, error || texts.troubled);
    if (!content) continue;
    text += content;
    onText(text);
  }
  throw text.trim() ? new ApiException(wayCodes.noConnection, texts.brokenOff) : nothingSaid();
}

const nothingSaid = () => new ApiException(aiCodes.failed, texts.noAnswer);

function parseObject(text: string): unknown {
  try {
    const value = JSON.parse(text);
    return isJsonMap(value) ? value : undefined;
  } catch {
    return undefined;
  }
}
