import { type WorkerFileHandle, writeAll } from "../../../platform/SyncFile";
import { PackageArchive } from "./PackageArchive";

/** Returns the folders and the file name of a member. Throws if it leads out of its folder (zip slip). */
export function memberPath(name: string): string[] {
  const path = name.split(/[\\/]/).filter((segment) => segment !== "" && segment !== ".");
  if (path.includes("..")) throw new Error(`The archive has a path that leads out of its folder: ${name}`);
  return path;
}

/** Unpacks a zip file. Only works in a worker. Writes the member `last` at the end, as a sign of success. */
export async function extractZipToDirectory(
  archiveFile: Blob,
  folder: FileSystemDirectoryHandle,
  { last }: { last: string },
) {
  const archive = await PackageArchive.open(archiveFile);
  const members = archive.names().map((name) => ({ name, path: memberPath(name) }));
  const isLast = ({ path }: (typeof members)[number]) => Number(path.join("/") === last);
  for (const { name, path } of members.toSorted((a, b) => isLast(a) - isLast(b))) {
    let place = folder;
    for (const segment of path.slice(0, -1))
      place = await place.getDirectoryHandle(segment, { create: true });
    const handle = await place.getFileHandle(path.at(-1)!, { create: true });
    const file = await (handle as WorkerFileHandle).createSyncAccessHandle();
    try {
      let at = 0;
      // Safari does not support `for await` with streams.
      const reader = (await archive.stream(name)).getReader();
      for (let next = await reader.read(); !next.done; next = await reader.read()) {
        writeAll(file, next.value, at);
        at += next.value.length;
      }
      file.flush();
    } finally {
      file.close();
    }
  }
}
