import type * as v from "valibot";
import { AppLogger } from "../../../core/AppLogger";
import { appDatabaseProvider } from "../../../core/db/appDatabaseProvider";
import type { DeckId } from "../../../core/db/ids";
import { AnkiNotetypeRepository } from "../../../core/db/notetypes/AnkiNotetypeRepository";
import { isCloze } from "../../../core/db/notetypes/notetypeKinds";
import { ApiException, isLostConnection } from "../../../core/net/ApiException";
import { accountUid } from "../../../core/net/accountUid";
import { aiCodes, generateCards } from "../../../core/net/contract/ai";
import { atom } from "../../../core/state/atom";
import { clockProvider } from "../../../core/state/services";
import { AppToast } from "../../../core/ui/AppToast";
import { blockDoubleTap } from "../../../core/ui/doubleTap";
import { textFieldsOf } from "../AiNote";
import { changeDocument } from "../documents/documentProvider";
import { withUsed } from "../documents/LearnerDocument";
import { cleanAiErrorMessage } from "../explainAiFailure";
import { type AnswerTarget, pendingTargetsProvider } from "../pendingRequests";
import { requestAiWork } from "../requestAiWork";
import { listFromCards, listFromRawResult, topicSummary } from "./AiCardDraft";
import { holdsText } from "./cardSource";
import { changeDrafts, draftBatchProvider } from "./draftBatch";
import type { CardPlan } from "./scenarios";
import { isTextLeftOutProvider, typedTextProvider } from "./sourceTexts";
import { findStoredDrafts } from "./storeDrafts";

/** A request for cards that is in progress. */
export interface Generation {
  /** Adds cards from the same text to the existing drafts. */
  readonly isMore: boolean;
  readonly count: number;
  /** The document's chunks that the cards are made from. */
  readonly chunkIds: readonly number[];
  readonly cancel: () => void;
}

/** `undefined` if no cards are being made. There is one request at a time. */
export const generationProvider = atom<Generation | undefined>(undefined);

interface GenerateOptions {
  readonly plan: CardPlan;
  readonly source: string;
  readonly count: number;
  readonly isMore?: boolean;
  readonly chunkIds?: readonly number[];
  readonly deckId?: DeckId;
}

/** A request for cards, stored until they have arrived. */
interface CardsTarget extends AnswerTarget {
  readonly for: "cards";
  readonly request: Omit<v.InferInput<typeof generateCards.request>, "request_id" | "date">;
  readonly isMore: boolean;
  /** The document's chunks that the cards are made from. */
  readonly chunkIds?: readonly number[];
  /** The deck for the cards, if known. */
  readonly deckId?: DeckId;
}

const isOfCards = (target: AnswerTarget): target is CardsTarget => target.for === "cards";

const maxTopics = 10;

/**
 * Makes cards and returns their number, or `undefined` if the learner cancels. New drafts come first, or last
 * with `isMore`.
 */
export const generateDrafts = atom(
  null,
  async (get, set, options: GenerateOptions): Promise<number | undefined> => {
    if (get(generationProvider)) return undefined;
    const { plan, source, count, isMore = false, chunkIds, deckId } = options;
    const { scene, notetype } = plan;
    const kinds = scene.supported_kinds;
    const { drafts, saved } = get(draftBatchProvider);
    const topics = isMore ? [...drafts.map(topicSummary), ...saved].filter(Boolean) : [];
    const instructions = [
      ...(topics.length > 0 ? [avoidTopics(topics)] : []),
      ...(notetype && isCloze(notetype) ? [clozeInstruction] : []),
    ];
    const request = {
      scene_code: scene.scene_code,
      source_content: source,
      card_count: count,
      // With a note type of the learner's own, no built-in kinds are wanted.
      ...(notetype ? { supported_kinds: [] } : kinds.length > 0 && { supported_kinds: kinds }),
      ...(instructions.length > 0 && { custom_instruction: instructions.join("\n") }),
      // Only text fields: models write sentences into fields for pictures and sounds.
      notetypes: notetype && [
        { name: notetype.name, fields: textFieldsOf(notetype).map(({ name }) => name) },
      ],
    };
    return set(fetchDrafts, { for: "cards", request, isMore, chunkIds, deckId });
  },
);

const fetchDrafts = atom(null, async (get, set, target: CardsTarget, isAgain?: boolean) => {
  const { request, isMore, chunkIds = [] } = target;
  const controller = new AbortController();
  const { signal } = controller;
  set(generationProvider, {
    isMore,
    count: request.card_count,
    chunkIds,
    cancel: () => controller.abort(),
  });
  // "Cancel" appears in the place of the button that was tapped.
  if (!isAgain) blockDoubleTap();
  let count = 0;
  // Another account may sign in before the cards arrive.
  const uid = get(accountUid);
  const keep = async (response: CardsResponse) => {
    count = await set(keepDrafts, target, response);
    if (count > 0) set(changeDocument, (document) => withUsed(document, target.chunkIds ?? []), uid);
  };
  try {
    await requestAiWork({ get, set }, generateCards, request, { target, signal, isAgain, keep });
    return count;
  } catch (error) {
    if (signal.aborted) return undefined;
    throw error;
  } finally {
    set(generationProvider, undefined);
  }
});

type CardsResponse = v.InferOutput<typeof generateCards.data>;

const keepDrafts = atom(
  null,
  async (get, set, target: CardsTarget, response: CardsResponse): Promise<number> => {
    const { request, isMore } = target;
    const { source_content: source } = request;
    const notetypes = await AnkiNotetypeRepository.getAllNotetypes(get(appDatabaseProvider));
    const context = { notetypes, now: get(clockProvider).now() };
    const parsedDrafts = listFromCards(response.cards, context);
    const drafts = parsedDrafts.length > 0 ? parsedDrafts : listFromRawResult(response.raw_result, context);
    AppLogger.info(
      `[AiCardGeneration] ${request.scene_code}: ${drafts.length} of ${request.card_count} cards`,
    );
    if (drafts.length === 0) return 0;
    const { drafts: previousDrafts, saved, deckId } = get(draftBatchProvider);
    set(draftBatchProvider, {
      source,
      drafts: isMore ? [...previousDrafts, ...drafts] : [...drafts, ...previousDrafts],
      saved: isMore ? saved : [],
      deckId: target.deckId ?? (isMore || previousDrafts.length > 0 ? deckId : undefined),
    });
    if (holdsText(source, get(typedTextProvider).trim())) set(isTextLeftOutProvider, true);
    return drafts.length;
  },
);

/** Removes drafts that were being saved when the app was closed. Saving them again would store them twice. */
export const dropStoredDrafts = atom(null, async (get, set): Promise<void> => {
  const { drafts } = get(draftBatchProvider);
  if (drafts.length === 0) return;
  const storedIds = await findStoredDrafts(get(appDatabaseProvider), drafts);
  if (storedIds.size > 0) set(changeDrafts, (now) => now.filter(({ id }) => !storedIds.has(id)));
});

/** Fetches cards that are missing after a lost connection or a restart. They are not charged again. */
export const resumeDrafts = atom(null, async (get, set): Promise<void> => {
  for (const target of get(pendingTargetsProvider).filter(isOfCards)) {
    if (get(generationProvider)) return;
    try {
      await set(fetchDrafts, target, true);
    } catch (error) {
      // After a lost connection, the next visit tries again. A request that never reached the server was
      // free, so its failure is not shown.
      const hasStarted = !(error instanceof ApiException && error.code === aiCodes.unknownRequest);
      if (hasStarted && !isLostConnection(error)) AppToast.error(cleanAiErrorMessage(error));
    }
  }
});

const clozeInstruction = "Mark what is to be recalled as {{c1::…}}, {{c2::…}} and so on, in the first field.";

const avoidTopics = (topics: readonly string[]) =>
  `请挖掘本文档中未覆盖的其他重要考点或知识点，严格避免与以下已有卡片主题重复：${topics.slice(0, maxTopics).join("; ")}`;
