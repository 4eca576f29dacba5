import { accountUid } from "../../../core/net/accountUid";
import { atom } from "../../../core/state/atom";
import { storedJson } from "../../../core/state/storedJson";
import { type LearnerDocument, newDocument } from "./LearnerDocument";

/** The part of a document that is stored on the device. The server keeps the rest for some days. */
interface StoredDocument extends Pick<LearnerDocument, "id" | "name" | "owner"> {
  readonly changed: readonly number[];
  readonly used: readonly number[];
}

const storedDocument = storedJson<StoredDocument>("ai_document");

const currentDocument = atom<LearnerDocument | undefined>(undefined);

/**
 * The current document, only for the account that uploaded it. After a restart, the learner's ticks are
 * restored from the device, and the text comes from the server.
 */
export const documentProvider = atom(
  (get): LearnerDocument | undefined => {
    const document = get(currentDocument) ?? restore(get(storedDocument));
    return document?.owner === get(accountUid) ? document : undefined;
  },
  (_get, set, document: LearnerDocument | undefined) => {
    set(currentDocument, document);
    if (!document) set(storedDocument, undefined);
    else if (document.id !== undefined) {
      const { id, name, owner, changed, used } = document;
      set(storedDocument, { id, name, owner, changed: [...changed], used: [...used] });
    }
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
