import * as v from "valibot";
import { AppLogger } from "../../../core/AppLogger";
import { ApiException } from "../../../core/net/ApiException";
import { accountUid } from "../../../core/net/accountUid";
import { apiClientProvider } from "../../../core/net/apiClientProvider";
import {
  deleteDocument,
  documentChunk,
  fetchDocument,
  fetchDocumentChunks,
  followDocument,
  uploadDocument,
} from "../../../core/net/contract/documents";
import { apiCodes, pathFor } from "../../../core/net/contract/endpoint";
import { atom, type Getter, type Setter } from "../../../core/state/atom";
import { clockProvider } from "../../../core/state/services";
import { errorText } from "../../../core/text/errorText";
import { sameInBoth } from "../../../core/text/Text";
import { throttle } from "../../../core/text/throttle";
import { AppToast } from "../../../core/ui/AppToast";
import { changeDocument, closeDocument, documentProvider } from "./documentProvider";
import { type DocumentChunk, type LearnerDocument, newDocument, withChunks } from "./LearnerDocument";
import { texts } from "./texts";

interface AtomAccess {
  readonly get: Getter;
  readonly set: Setter;
}

type Change = (next: (document: LearnerDocument) => LearnerDocument) => void;

/** The final state of a document. */
type FinalState = Pick<LearnerDocument, "phase" | "error">;

const currentWork = atom<AbortController | undefined>(undefined);

/** Cancels the previous upload or reading, so that its late events cannot change the new document. */
function beginWork({ get, set }: AtomAccess) {
  get(currentWork)?.abort();
  const controller = new AbortController();
  set(currentWork, controller);
  const { signal } = controller;
  const uid = get(accountUid);
  const isSignedIn = () => get(accountUid) === uid;
  const change: Change = (next) => {
    if (!signal.aborted && isSignedIn()) set(changeDocument, next);
  };
  const finish = (finalState: FinalState) => {
    if (isSignedIn()) change((document) => ({ ...document, ...finalState }));
    // The learner was signed out meanwhile. When they are back, the document is read again.
    else if (!signal.aborted) set(closeDocument);
  };
  return { signal, change, finish };
}

/**
 * Uploads a document and follows it while the server reads it. The previous document is deleted after a
 * successful upload, and comes back after a failed one.
 */
export const sendDocument = atom(null, async (get, set, file: File): Promise<void> => {
  const client = get(apiClientProvider);
  const previousDocument = get(documentProvider);
  const { signal, change, finish } = beginWork({ get, set });
  const document = newDocument({ name: file.name, owner: get(accountUid) });
  set(documentProvider, document);
  const body = new FormData();
  body.append("file", file);
  let id: number;
  try {
    const response = await client.call(uploadDocument, body, {
      signal,
      timeouts: { response: 300_000, chunk: 30_000 },
      onUploadProgress: (uploadProgress) => change((document) => ({ ...document, uploadProgress })),
    });
    id = v.parse(v.number(), response.id ?? response.docId);
  } catch (error) {
    if (signal.aborted) return;
    if (previousDocument?.id === undefined) return finish({ phase: "failed", error: errorText(error) });
    AppToast.error(errorText(error));
    set(documentProvider, previousDocument);
    if (previousDocument.phase !== "ready") await set(readDocument);
    return;
  }
  if (previousDocument?.id !== undefined) void deleteQuietly({ get, set }, previousDocument.id);
  if (signal.aborted) return void deleteQuietly({ get, set }, id);
  // If its owner was signed out meanwhile, it stays closed, and is read when they are back.
  set(documentProvider, { ...document, id, phase: "closed" });
  await set(readDocument);
});

/** Delays before the server is asked again. After the last one, the document is `silent`. */
const retryDelaysMs = [1000, 3000, 5000, 8000];

/** Follows the current document until the server has read it, and reconnects after a lost connection. */
export const readDocument = atom(null, async (get, set): Promise<void> => {
  const id = get(documentProvider)?.id;
  if (id === undefined) return;
  const { signal, change, finish } = beginWork({ get, set });
  const use = { get, set, id, signal, change };
  const countChunks = () => get(documentProvider)?.chunks.length ?? 0;
  change((document) => ({ ...document, phase: "reading", error: undefined }));
  for (let idleAttempts = 0; idleAttempts < retryDelaysMs.length; ) {
    const previousCount = countChunks();
    const finalState = (await readStream(use)) ?? (await poll(use));
    if (signal.aborted) return;
    if (finalState) return finish(finalState);
    idleAttempts = countChunks() > previousCount ? 0 : idleAttempts + 1;
    await new Promise((resolve) => setTimeout(resolve, retryDelaysMs[idleAttempts] ?? 0));
  }
  finish({ phase: "silent" });
});

interface Reading extends AtomAccess {
  readonly id: number;
  readonly signal: AbortSignal;
  readonly change: Change;
}

const documentEvent = v.object({
  chunk: v.optional(documentChunk),
  status: v.nullish(v.string()),
  error_msg: v.nullish(v.string()),
});

/** Throttles updates of the page: a document that is already read sends hundreds of chunks at once. */
const updateIntervalMs = 150;

/** Receives all chunks as server-sent events. Returns `undefined` if the stream breaks off. */
async function readStream({ get, id, signal, change }: Reading): Promise<FinalState | undefined> {
  let newChunks: DocumentChunk[] = [];
  const show = () => {
    const chunks = newChunks;
    newChunks = [];
    if (chunks.length > 0) change((document) => withChunks(document, chunks));
  };
  const updates = throttle<void>(show, { ms: updateIntervalMs, now: get(clockProvider).now });
  try {
    const response = await get(apiClientProvider).open({
      method: "GET",
      path: pathFor(followDocument, { id }),
      headers: { Accept: "text/event-stream", "Cache-Control": "no-cache" },
      timeouts: { response: 20_000, chunk: 20_000 },
      signal,
    });
    for await (const data of response.events()) {
      const event = v.safeParse(v.pipe(v.string(), v.parseJson(), documentEvent), data);
      if (!event.success) continue;
      const { chunk, status, error_msg } = event.output;
      if (chunk) newChunks.push(chunk);
      updates.next();
      const finalState = finalStateOf(status, error_msg);
      if (finalState) return finalState;
    }
  } catch (error) {
    if (!signal.aborted) AppLogger.warning("[SmartNote] SSE 订阅异常，降级为轮询: ", error);
  } finally {
    updates.stop();
    show();
  }
  return undefined;
}

const pageSize = 20;

/** Polls the server, for networks that hold back event streams. */
async function poll({ get, id, change }: Reading): Promise<FinalState | undefined> {
  const client = get(apiClientProvider);
  try {
    const { status, error_msg } = await client.call(fetchDocument, { id }, { isBackground: true });
    for (;;) {
      const page = Math.floor((get(documentProvider)?.chunks.length ?? 0) / pageSize) + 1;
      const request = { id, page, page_size: pageSize, include_content: true };
      const { items } = await client.call(fetchDocumentChunks, request, { isBackground: true });
      change((document) => withChunks(document, items));
      if (items.length < pageSize) return finalStateOf(status, error_msg);
    }
  } catch (error) {
    const isGone = error instanceof ApiException && error.code === apiCodes.notFound;
    return isGone ? { phase: "failed", error: error.text } : undefined;
  }
}

function finalStateOf(status?: string | null, message?: string | null): FinalState | undefined {
  if (status === "failed")
    return { phase: "failed", error: message ? sameInBoth(message) : texts.unreadable };
  return status && ["parsed", "ready", "completed"].includes(status) ? { phase: "ready" } : undefined;
}

/** Deletes the current document, also on the server. */
export const deleteCurrentDocument = atom(null, async (get, set): Promise<void> => {
  const id = get(documentProvider)?.id;
  if (id !== undefined)
    await get(apiClientProvider)
      .call(deleteDocument, { id })
      .catch((error) => {
        const isGone = error instanceof ApiException && error.code === apiCodes.notFound;
        if (!isGone) throw error;
      });
  get(currentWork)?.abort();
  set(documentProvider, undefined);
});

/** Failures are only logged: the server deletes documents after some days anyway. */
const deleteQuietly = ({ get }: AtomAccess, id: number) =>
  get(apiClientProvider)
    .call(deleteDocument, { id }, { isBackground: true })
    .catch((error) =>
      AppLogger.warning(`[SmartNote] Could not delete document ${id} from the server`, error),
    );
