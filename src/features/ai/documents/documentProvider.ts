import { accountUid } from "../../../core/net/accountUid";
import { atom } from "../../../core/state/atom";
import { readJson, writeJson } from "../../../core/state/storedJson";
import { storedSetting } from "../../../core/state/storedSetting";
import { type LearnerDocument, newDocument } from "./LearnerDocument";

/** The part of a document that is stored on the device. The server keeps the rest for some days. */
interface StoredDocument extends Pick<LearnerDocument, "id" | "name" | "owner"> {
  readonly changed: readonly number[];
  readonly used: readonly number[];
}

const key = "ai_document";

/** One document for each account on this phone. A single one is stored without a list, as earlier versions did. */
const storedDocuments = storedSetting<readonly StoredDocument[]>({
  read: (store) => [readJson<StoredDocument | StoredDocument[]>(store, key) ?? []].flat(),
  write: (store, documents) => writeJson(store, key, documents.length > 1 ? documents : documents[0]),
});

const currentDocument = atom<LearnerDocument | undefined>(undefined);

/**
 * The current document, only for the account that uploaded it. After a restart, the learner's ticks are
 * restored from the device, and the text comes from the server.
 */
export const documentProvider = atom(
  (get): LearnerDocument | undefined => {
    const isOwn = ({ owner }: StoredDocument | LearnerDocument) => owner === get(accountUid);
    const document = get(currentDocument);
    return document && isOwn(document) ? document : restore(get(storedDocuments).find(isOwn));
  },
  (get, set, document: LearnerDocument | undefined) => {
    set(currentDocument, document);
    if (document && document.id === undefined) return;
    const owner = document?.owner ?? get(accountUid);
    const others = get(storedDocuments).filter((other) => other.owner !== owner);
    if (!document) return set(storedDocuments, others);
    const { id, name, changed, used } = document;
    set(storedDocuments, [...others, { id, name, owner, changed: [...changed], used: [...used] }]);
  },
);

const restore = (document?: StoredDocument): LearnerDocument | undefined =>
  document &&
  newDocument({
    ...document,
    phase: "closed",
    changed: new Set(document.changed),
    used: new Set(document.used),
  });

/** Keeps only the stored part, as after a restart. */
export const closeDocument = atom(null, (_get, set) => set(currentDocument, undefined));

/** Changes the current document, unless it was removed meanwhile. */
export const changeDocument = atom(
  null,
  (get, set, change: (document: LearnerDocument) => LearnerDocument) => {
    const document = get(documentProvider);
    if (document) set(documentProvider, change(document));
  },
);
