import { type WorkerFileHandle, writeAll } from "../../../platform/SyncFile";
import { PackageArchive } from "./PackageArchive";

/** The folders and the name of a member. One that would lead out of its folder makes the whole archive unfit. */
export function memberPath(name: string): string[] {
  const path = name.split(/[\\/]/).filter((segment) => segment !== "" && segment !== ".");
  if (path.includes("..")) throw new Error(`The archive would write beside its folder: ${name}`);
  return path;
}

/** Unpacks a zip file; only workers can. The member named `last` comes last: where it is, all others are too. */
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
      // Safari knows no `for await` over a stream.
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
