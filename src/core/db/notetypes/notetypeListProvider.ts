import { loaded } from "../../state/loaded";
import { appDatabaseProvider, collectionChangeCounter } from "../appDatabaseProvider";
import { AnkiNotetypeRepository } from "./AnkiNotetypeRepository";

/** All note types, the last changed first. */
export const notetypeListProvider = loaded((get) => {
  get(collectionChangeCounter);
  return AnkiNotetypeRepository.getAllNotetypes(get(appDatabaseProvider));
});
