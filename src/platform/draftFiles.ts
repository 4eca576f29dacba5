import { openBrowserTable, settled } from "./indexedDb";

/** Files that the learner has picked for a draft. They survive a crash. */
const openTable = () => openBrowserTable("keptFiles");

export async function readKeptFiles(name: string): Promise<readonly File[]> {
  const table = await openTable();
  return (await settled<readonly File[] | undefined>(table.read().get(name))) ?? [];
}

export async function keepFiles(name: string, files: readonly File[]): Promise<void> {
  const table = await openTable();
  if (files.length > 0) await settled(table.write().put([...files], name));
  else await settled(table.write().delete(name));
}
