import type { WorkerFileHandle } from "../../../platform/SyncFile";
import { damagedPrefix } from "../engine/reservedSpace";
import { filesName } from "./restoreFileNames";
import { retryWhileLocked } from "./retryWhileLocked";

const cardsName = "collection";

/**
 * Quarantines a damaged collection: moves it to another folder on the device, with its pictures and sounds,
 * where an expert may still repair it.
 */
export async function quarantineCollection(now: number): Promise<void> {
  const root = await navigator.storage.getDirectory();
  const quarantine = await root.getDirectoryHandle(damagedPrefix + now, { create: true });
  const media = (await entriesOf(root)).filter(
    ({ kind, name }) => kind === "directory" && name.startsWith(`${cardsName}.`),
  ) as FileSystemDirectoryHandle[];
  const cards = await root.getDirectoryHandle(cardsName, { create: true });
  const database = await cards.getDirectoryHandle(filesName, { create: true });
  // The order matters if the app is killed meanwhile. The database is moved first, so that no cards are left
  // without pictures. The backup of its schema is moved last: as long as it is there, the next start reports
  // a damaged collection, and the learner can move the rest.
  await moveFiles(database, await quarantine.getDirectoryHandle(cardsName, { create: true }));
  for (const folder of [...media, cards]) await moveFiles(folder, quarantine);
}

async function moveFiles(from: FileSystemDirectoryHandle, into: FileSystemDirectoryHandle) {
  const to = await into.getDirectoryHandle(from.name, { create: true });
  for (const entry of await entriesOf(from))
    if (entry.kind === "directory") await moveFiles(entry as FileSystemDirectoryHandle, to);
    else await retryWhileLocked(() => (entry as WorkerFileHandle).move(to, entry.name));
}

async function entriesOf(folder: FileSystemDirectoryHandle): Promise<FileSystemHandle[]> {
  const entries: FileSystemHandle[] = [];
  for await (const entry of folder.values()) entries.push(entry);
  return entries;
}
