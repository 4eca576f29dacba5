import { DeckRepository } from "../../core/db/DeckRepository";
import type { CollectionReader } from "../../core/db/engine/AppDatabase";
import type { DeckId, NoteId, NotetypeId } from "../../core/db/ids";
import type { AnkiNotetype } from "../../core/db/notetypes/AnkiNotetype";
import { AnkiNotetypeRepository } from "../../core/db/notetypes/AnkiNotetypeRepository";
import { fieldOrigins } from "../../core/db/notetypes/fieldOrigins";
import { noteLayout } from "../../core/db/notetypes/noteLayout";
import { splitTags } from "../../core/db/tags";
import { readJson, writeJson } from "../../core/state/storedJson";
import type { PreferenceStore } from "../../platform/PreferenceStore";
import type { CreateCardState, WrittenText } from "./CreateCardState";
import type { CreateCardParams } from "./pages";
import { countDropped, selectNotetype, writtenContent } from "./selectNotetype";

/**
 * An unsaved note. It is stored on the device until it is saved or discarded. Without the deck and the tags of a
 * stored note if they are unchanged: the learner may change them in a list of cards before the draft is restored.
 */
interface CardDraft {
  readonly deckId?: DeckId;
  readonly hasChosenDeck: boolean;
  readonly notetypeId?: NotetypeId;
  readonly fields: readonly string[];
  /** The positions of unchanged fields. An update of the deck may change them before the draft is restored. */
  readonly unchanged?: readonly number[];
  /** For when the note type's fields are moved or renamed before the draft is restored. */
  readonly fieldNames?: readonly string[];
  readonly fieldIds?: readonly (number | null)[];
  readonly tags?: readonly string[];
  /** The texts without a field, and the note types that have one. */
  readonly history?: {
    readonly texts: readonly (Omit<WrittenText, "notetype"> & { readonly notetypeId?: NotetypeId })[];
    readonly notetypeIds: readonly (NotetypeId | undefined)[];
  };
}

const key = "card_drafts";
const maxDrafts = 30;

const nameOf = (noteId?: NoteId) => (noteId === undefined ? "new" : `note ${noteId}`);

type Drafts = Record<string, CardDraft>;

const readDrafts = (store: PreferenceStore) => readJson<Drafts>(store, key) ?? {};

function writeDrafts(store: PreferenceStore, drafts: Drafts) {
  const entries = Object.entries(drafts);
  const latestDrafts = Object.fromEntries(entries.slice(-maxDrafts));
  writeJson(store, key, entries.length > 0 ? latestDrafts : undefined);
}

/** Stores the unsaved note. If it has no changes, deletes its draft. */
export function keepDraft(store: PreferenceStore, state: CreateCardState) {
  const { [nameOf(state.noteId)]: before, ...others } = readDrafts(store);
  if (!hasContent(state)) {
    if (before) writeDrafts(store, others);
    return;
  }
  const { stored, selectedDeck, hasChosenDeck, selectedNotetype, fields, tags, history } = state;
  const draft = {
    deckId: stored && !hasChosenDeck ? undefined : selectedDeck?.id,
    hasChosenDeck,
    notetypeId: selectedNotetype?.id,
    fields,
    unchanged: unchangedFields(state),
    fieldNames: selectedNotetype?.flds.map(({ name }) => name),
    fieldIds: selectedNotetype?.flds.map(({ id }) => id ?? null),
    tags: hasNewTags(state) ? tags : undefined,
    history: history && {
      texts: history.texts.map(({ notetype, ...text }) => ({ ...text, notetypeId: notetype?.id })),
      notetypeIds: history.notetypes.map((notetype) => notetype?.id),
    },
  };
  writeDrafts(store, { ...others, [nameOf(state.noteId)]: draft });
}

function unchangedFields({ stored, selectedNotetype, fields }: CreateCardState): number[] | undefined {
  if (!stored || !selectedNotetype || stored.notetype?.id !== selectedNotetype.id) return undefined;
  const { options, masks } = noteLayout(selectedNotetype).positions;
  // A new answer would not fit the draft's options, nor new masks its picture.
  if (options !== undefined || masks !== undefined) return undefined;
  return [...fields.keys()].filter((position) => fields[position] === stored.fields[position]);
}

export function dropDraft(store: PreferenceStore, noteId?: NoteId) {
  const { [nameOf(noteId)]: before, ...others } = readDrafts(store);
  if (before) writeDrafts(store, others);
}

/** Returns the texts of all drafts, because the media in them must not be deleted. */
export const draftTexts = (store: PreferenceStore): string =>
  Object.values(readDrafts(store))
    .flatMap(({ fields, history }) => [...fields, ...(history?.texts ?? []).map(({ text }) => text)])
    .join("\n");

const hasNewTags = ({ stored, tags }: CreateCardState): boolean =>
  tags.join(" ") !== splitTags(stored?.tags ?? "").join(" ");

function hasContent(state: CreateCardState): boolean {
  const { stored, selectedNotetype, fields, hasChosenDeck } = state;
  const content = writtenContent(state);
  if (!stored) return content.length > 0;
  const isSame =
    fields.length === stored.fields.length && fields.every((text, at) => text === stored.fields[at]);
  const isStoredType = (notetype?: AnkiNotetype) => notetype?.id === stored.notetype?.id;
  return (
    !isSame ||
    hasChosenDeck ||
    !isStoredType(selectedNotetype) ||
    hasNewTags(state) ||
    content.some(({ notetype }) => !isStoredType(notetype))
  );
}

/** Restores the draft of a note. Returns the same state if there is none. */
export async function withDraft(
  state: CreateCardState,
  store: PreferenceStore,
  reader: CollectionReader,
  params: CreateCardParams = {},
): Promise<CreateCardState> {
  const draft = readDrafts(store)[nameOf(state.noteId)];
  if (!draft) return state;
  const [notetypes, decks] = await Promise.all([
    AnkiNotetypeRepository.getAllNotetypes(reader),
    DeckRepository.getAllDecks(reader),
  ]);
  const findNotetype = (id?: NotetypeId) => notetypes.find((notetype) => notetype.id === id);
  const notetype = findNotetype(draft.notetypeId);
  // A deck that was requested for the new card overrides the draft's.
  const deck = params.deckId === undefined ? decks.find(({ id }) => id === draft.deckId) : undefined;
  const restored = {
    ...state,
    selectedDeck: deck ?? state.selectedDeck,
    hasChosenDeck: deck ? draft.hasChosenDeck : state.hasChosenDeck,
    selectedNotetype: notetype || state.selectedNotetype,
    fields: notetype ? arrangedFields(draft, notetype, state) : draft.fields,
    tags: draft.tags ?? state.tags,
    history: draft.history && {
      texts: draft.history.texts.map(({ notetypeId, ...text }) => ({
        ...text,
        notetype: findNotetype(notetypeId),
      })),
      notetypes: draft.history.notetypeIds.map(findNotetype),
    },
  };
  // A requested note type overrides the draft's, too, unless some of the text has no field there.
  if (params.notetypeId === undefined || !state.selectedNotetype) return restored;
  const switched = selectNotetype(restored, state.selectedNotetype);
  return countDropped(switched) === 0 ? switched : restored;
}

/** Assigns the texts to the fields that the note type has now. */
function arrangedFields(
  { fields, unchanged, fieldNames = [], fieldIds = [] }: CardDraft,
  { id, flds }: AnkiNotetype,
  { stored }: CreateCardState,
): readonly string[] {
  const storedFields = stored?.notetype?.id === id ? stored.fields : [];
  const before = fieldNames.map((name, position) => ({ name, id: fieldIds[position] ?? undefined }));
  return fieldOrigins(before, flds).map((origin = -1, position) => {
    const text = unchanged?.includes(origin) ? undefined : fields[origin];
    return text ?? storedFields[position] ?? fields[origin] ?? "";
  });
}
