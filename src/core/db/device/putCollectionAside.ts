import type { WorkerFileHandle } from "../../../platform/SyncFile";
import { asidePrefix } from "../engine/spareRoom";
import { filesName } from "./giveNamesBack";
import { whenFree } from "./whenFree";

const cardsName = "collection";

/**
 * Moves a damaged collection out of the way, with its pictures and sounds. All of it stays on the device, for
 * whoever can mend it.
 */
export async function putCollectionAside(now: number): Promise<void> {
  const root = await navigator.storage.getDirectory();
  const aside = await root.getDirectoryHandle(asidePrefix + now, { create: true });
  const media = (await entriesOf(root)).filter(
    ({ kind, name }) => kind === "directory" && name.startsWith(`${cardsName}.`),
  ) as FileSystemDirectoryHandle[];
  const cards = await root.getDirectoryHandle(cardsName, { create: true });
  const database = await cards.getDirectoryHandle(filesName, { create: true });
  // An app that is killed meanwhile must not find cards without their pictures. So the database goes first, and last what tells
  // that there has been one: it is damaged then, and the learner moves what is left.
  await moveFiles(database, await aside.getDirectoryHandle(cardsName, { create: true }));
  for (const folder of [...media, cards]) await moveFiles(folder, aside);
}

async function moveFiles(from: FileSystemDirectoryHandle, into: FileSystemDirectoryHandle) {
  const to = await into.getDirectoryHandle(from.name, { create: true });
  for (const entry of await entriesOf(from))
    if (entry.kind === "directory") await moveFiles(entry as FileSystemDirectoryHandle, to);
    else await whenFree(() => (entry as WorkerFileHandle).move(to, entry.name));
}

async function entriesOf(folder: FileSystemDirectoryHandle): Promise<FileSystemHandle[]> {
  const entries: FileSystemHandle[] = [];
  for await (const entry of folder.values()) entries.push(entry);
  return entries;
}
