import { loaded } from "../state/loaded";
import { AnkiNotetypeRepository } from "./AnkiNotetypeRepository";
import { appDatabaseProvider, collectionChangeCounter } from "./appDatabaseProvider";

/** All note types, the last changed first. */
export const notetypeListProvider = loaded((get) => {
  get(collectionChangeCounter);
  return AnkiNotetypeRepository.getAllNotetypes(get(appDatabaseProvider));
});
