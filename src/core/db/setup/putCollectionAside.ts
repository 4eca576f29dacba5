import type { WorkerFileHandle } from "../../../platform/SyncFile";
import { whenFree } from "./whenFree";

/**
 * Moves a damaged collection out of the way, with its pictures and sounds. All of it stays on the device, for
 * whoever can mend it.
 */
export async function putCollectionAside(now: number): Promise<void> {
  const root = await navigator.storage.getDirectory();
  const aside = await root.getDirectoryHandle(`damaged.${now}`, { create: true });
  // The cards go last. An app that is killed meanwhile finds them damaged again, and the learner moves what is left.
  const [cards, ...media] = (await entriesOf(root))
    .filter(({ kind, name }) => kind === "directory" && name.startsWith("collection"))
    .toSorted((one, other) => one.name.length - other.name.length);
  for (const folder of [...media, cards]) await moveFiles(folder as FileSystemDirectoryHandle, aside);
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
