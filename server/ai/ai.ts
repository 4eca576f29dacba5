import { setTimeout as wait } from "node:timers/promises";
import * as contract from "../../src/core/net/contract/ai";
import { answerRetentionMs, maxAiRequestLength } from "../../src/core/net/contract/ai";
import { aiPrices } from "../../src/core/net/contract/prices";
import type { Caller, SignedIn, StreamEvent } from "../core/Api";
import { Refusal } from "../core/Refusal";
import { defineFeature } from "../core/ServerFeature";
import { scriptedModel } from "../settings/aiSettings";
import { AiRuns, type AiRunTables, failStaleRuns } from "./AiRuns";
import { answerMessages, endAtLimit } from "./answers";
import { cardMessages, readCards, scenariosIn } from "./cards";
import { lookMessages, readLook } from "./looks";
import { type Message, modelService } from "./modelService";
import { failed, tooLong } from "./refusals";
import { askScriptedModel } from "./scriptedModel";
import { readSuggestions, suggestionMessages } from "./suggestions";
import type { TextStream } from "./TextStream";
import { aiMigrations } from "./tables";

const maxTaskLength = 8000;
/** The shortest time between two events. Models write in syllables, and each event costs the phone time. */
const eventIntervalMs = 40;

/** Answers, prompts, cards and card designs, all by the model in the settings. */
export const ai = defineFeature<AiRunTables>({
  name: "ai",
  migrations: aiMigrations,
  tidy: ({ database, now }) =>
    database
      .deleteFrom("ai_runs")
      .where("started_at", "<", new Date(now() - answerRetentionMs))
      .execute(),
  eachMinute: ({ database, now }) =>
    database.transaction().execute((transaction) => failStaleRuns(transaction, now())),
  serve(api, context) {
    const { aiService } = context.settings;
    const isScripted = aiService?.url === scriptedModel;
    const runs = new AiRuns(
      context,
      aiService && modelService(aiService, isScripted ? { fetch: askScriptedModel } : {}),
    );

    /** For results that are only useful when they are complete. */
    async function make<Data>(
      { request_id: requestId, date, is_again: isAgain }: Work,
      { accountId }: SignedIn,
      { price, messages, read }: { price: number; messages: Message[]; read: (modelText: string) => Data },
    ): Promise<Data> {
      checkLength(messages.slice(-1));
      // The server's own messages, which contain the learner's note types and requests.
      checkLength(messages.slice(0, -1), maxTaskLength);
      const finish = (modelText: string) => JSON.stringify(read(modelText));
      const answer = await runs.answer({ accountId, requestId, date, price, messages, finish, isAgain });
      return JSON.parse(await answer.whole());
    }

    api.stream(contract.chatStream, async (request, caller) => {
      checkLength(request.messages);
      const answer = await runs.answer({
        accountId: caller.accountId,
        requestId: request.request_id,
        date: request.date,
        price: aiPrices.answer,
        messages: answerMessages(request.messages),
        endAtLimit: (modelText) => endAtLimit(modelText, caller.language),
        isAgain: request.is_again,
      });
      return eventsOf(answer, request, caller);
    });

    api.handle(contract.cancelAi, async ({ request_id: requestId }, { accountId }) => {
      const is_paid = await runs.cancel({ accountId, requestId });
      return is_paid === undefined ? undefined : { is_paid };
    });

    api.handle(contract.suggestPrompts, (request, caller) =>
      make(request, caller, {
        price: 0,
        messages: suggestionMessages(request),
        read: (modelText) => readSuggestions(modelText, request),
      }),
    );

    api.handle(contract.listScenarios, (_request, { language }) => ({ list: scenariosIn(language) }));

    api.handle(contract.generateCards, (request, caller) =>
      make(request, caller, {
        price: aiPrices.cards,
        messages: cardMessages(request, caller.language),
        read: (modelText) => ({ cards: readCards(modelText, request), raw_result: modelText }),
      }),
    );

    api.handle(contract.beautifyTemplate, (request, caller) =>
      make(request, caller, {
        price: aiPrices.look,
        messages: lookMessages(request),
        read: (modelText) => readLook(modelText, request),
      }),
    );

    return () => runs.stop();
  },
});

interface Work {
  readonly request_id: string;
  readonly date?: string;
  readonly is_again?: boolean;
}

function checkLength(messages: readonly Message[], maxLength = maxAiRequestLength) {
  const length = messages.reduce((sum, { content }) => sum + content.length, 0);
  if (length > maxLength) throw tooLong();
}

async function* eventsOf(
  answer: TextStream,
  { request_id, session_id, client_id }: { request_id: string; session_id?: string; client_id?: string },
  { language }: Caller,
): AsyncGenerator<StreamEvent> {
  // The server stores no chats, so the session has the id that the phone gives it.
  yield { data: { session_id: session_id ?? client_id ?? request_id, message_id: request_id, request_id } };
  try {
    for await (const content of answer.pieces()) {
      yield { data: { content } };
      await wait(eventIntervalMs);
    }
  } catch (error) {
    const { code, text } = error instanceof Refusal ? error : failed();
    yield { data: { error: text[language], code } };
    return;
  }
  yield { data: "[DONE]" };
}
