import { openIndexedDb, settled } from "./indexedDb";

/** Files that the learner has picked for a draft. They survive a crash. */
const openTable = () => openIndexedDb("keptFiles");

export async function readDraftFiles(name: string): Promise<readonly File[]> {
  const table = await openTable();
  return (await settled<readonly File[] | undefined>(table.read().get(name))) ?? [];
}

export async function saveDraftFiles(name: string, files: readonly File[]): Promise<void> {
  const table = await openTable();
  if (files.length > 0) await settled(table.write().put([...files], name));
  else await settled(table.write().delete(name));
}
