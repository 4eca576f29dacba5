import { accountUid } from "../../../core/net/accountUid";
import { atom, type Getter } from "../../../core/state/atom";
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

function documentOf(get: Getter, uid: number): LearnerDocument | undefined {
  const isOwn = ({ owner }: StoredDocument | LearnerDocument) => owner === uid;
  const document = get(currentDocument);
  return document && isOwn(document) ? document : restore(get(storedDocuments).find(isOwn));
}

/**
 * The current document, only for the account that uploaded it. After a restart, the learner's ticks are
 * restored from the device, and the text comes from the server.
 */
export const documentProvider = atom(
  (get) => documentOf(get, get(accountUid)),
  (get, set, document: LearnerDocument | undefined) => {
    const owner = document?.owner ?? get(accountUid);
    // If the owner has signed out meanwhile, the next account's document stays open.
    if ([get(accountUid), get(currentDocument)?.owner].includes(owner)) set(currentDocument, document);
    if (document && document.id === undefined) return;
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

/** Changes an account's document, unless it was removed meanwhile. `uid` defaults to the current account. */
export const changeDocument = atom(
  null,
  (get, set, change: (document: LearnerDocument) => LearnerDocument, uid: number = get(accountUid)) => {
    const document = documentOf(get, uid);
    if (document) set(documentProvider, change(document));
  },
);
