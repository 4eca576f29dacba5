import { openIndexedDb, resultOf } from "./indexedDb";

/** Files that the learner has picked for a draft. They survive a crash. */
const openTable = () => openIndexedDb("keptFiles");

export async function readDraftFiles(name: string): Promise<readonly File[]> {
  const table = await openTable();
  return (await resultOf<readonly File[] | undefined>(table.read().get(name))) ?? [];
}

export async function saveDraftFiles(name: string, files: readonly File[]): Promise<void> {
  const table = await openTable();
  if (files.length > 0) await resultOf(table.write().put([...files], name));
  else await resultOf(table.write().delete(name));
}
