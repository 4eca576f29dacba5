import { appDatabaseProvider, collectionChangeCounter } from "../../../core/db/appDatabaseProvider";
import type { CollectionReader } from "../../../core/db/engine/AppDatabase";
import type { NoteId, NotetypeId } from "../../../core/db/ids";
import { AnkiNotetypeRepository } from "../../../core/db/notetypes/AnkiNotetypeRepository";
import { atom, type PrimitiveAtom } from "../../../core/state/atom";
import { pagedList } from "../../../core/state/pagedList";
import { countNotes, findNotes, findNotesAmong, type NoteListItem, type NoteQuery } from "../findNotes";
import { type NotetypeFilter, notetypeIdFilter } from "./notetypeIdFilter";

export interface NotetypeNotesQuery extends NotetypeFilter {
  readonly searchText: string;
}

async function noteQuery(reader: CollectionReader, query: NotetypeNotesQuery): Promise<NoteQuery> {
  const notetypes = query.kind ? await AnkiNotetypeRepository.getAllNotetypes(reader) : [];
  return { searchText: query.searchText, notetypeIds: notetypeIdFilter(query, notetypes) };
}

export const noteList = (query: PrimitiveAtom<NotetypeNotesQuery>) => ({
  ...pagedList({
    query,
    pageSize: 50,
    idOf: (note: NoteListItem) => note.id,
    async load(get, query, page: { limit: number; after?: NoteListItem }) {
      get(collectionChangeCounter);
      const database = get(appDatabaseProvider);
      return findNotes(database, await noteQuery(database, query), page);
    },
    async count(get, query) {
      const database = get(appDatabaseProvider);
      return countNotes(database, await noteQuery(database, query));
    },
  }),
  query,
  findAmong: atom(null, async (get, _set, ids: readonly NoteId[]) => {
    const database = get(appDatabaseProvider);
    return findNotesAmong(database, await noteQuery(database, get(query)), ids);
  }),
});

export type NoteList = ReturnType<typeof noteList>;

/** The search and filter of the page with all notes. They stay while other pages are open. */
export const notetypeNotesQueryProvider = atom<NotetypeNotesQuery>({ searchText: "", notetypeIds: [] });

export const NotetypeNotesNotifier = noteList(notetypeNotesQueryProvider);

/** The notes of one type. Each page creates its own list, so that no page changes the filter of another one. */
export const notesOfType = (id: NotetypeId) =>
  noteList(atom<NotetypeNotesQuery>({ searchText: "", notetypeIds: [id] }));
