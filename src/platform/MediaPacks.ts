import { type WorkerFileHandle, writeAll } from "./SyncFile";

/** Files that are added together, and available after `finish`. `cancel` deletes them, even after that. */
export interface MediaBatch {
  /** The name must not be in use. */
  add(name: string, content: Uint8Array<ArrayBuffer>): Promise<void>;
  finish(): Promise<void>;
  cancel(): Promise<void>;
  /**
   * Call it once their cards are stored. It never fails, since the next start can also check for the cards.
   */
  keep(): Promise<void>;
}

type Place = readonly [start: number, size: number];

interface Pack {
  readonly file: File;
  readonly places: ReadonlyMap<string, Place>;
}

/**
 * Stores all media files of an import in one file (a pack), with a list of their names beside it. Creating a
 * file takes a phone several milliseconds, and a deck may have ten thousand. Packs never change once they are
 * finished.
 */
export class MediaPacks {
  private readonly packs = new Map<string, Pack>();

  constructor(private readonly directory: () => Promise<FileSystemDirectoryHandle>) {}

  /** Searches the known packs. `refresh` finds new ones, which another thread may have written. */
  read(name: string): Blob | undefined {
    for (const { file, places } of this.packs.values()) {
      const place = places.get(name);
      if (place) return file.slice(place[0], place[0] + place[1]);
    }
    return undefined;
  }

  names(): string[] {
    return [...this.namesByPack().values()].flat();
  }

  /** The keys are those for `remove`. */
  namesByPack(): ReadonlyMap<string, readonly string[]> {
    return new Map([...this.packs].map(([key, { places }]) => [key, [...places.keys()]]));
  }

  async remove(key: string) {
    await discard(await this.directory(), key);
  }

  async refresh() {
    const directory = await this.directory();
    const keys: string[] = [];
    for await (const key of directory.keys()) if (key.endsWith(listEnding)) keys.push(key);
    for (const key of this.packs.keys()) if (!keys.includes(key)) this.packs.delete(key);
    for (const key of keys) {
      if (this.packs.has(key)) continue;
      const pack = await readPack(directory, key).catch((error) => {
        // A damaged list must not hide the files of other packs.
        if (error instanceof SyntaxError) return undefined;
        // At start-up, the worker may delete packs while the page reads them.
        return ignoreMissing(error);
      });
      if (pack) this.packs.set(key, pack);
    }
  }

  /** Only works in a worker: elsewhere, browsers have no synchronous access to files. */
  async startBatch(): Promise<MediaBatch> {
    const key = crypto.randomUUID() + listEnding;
    const directory = await this.directory();
    await directory.getFileHandle(markOf(key), { create: true });
    const handle = await directory.getFileHandle(contentOf(key), { create: true });
    const file = await (handle as WorkerFileHandle).createSyncAccessHandle();
    const places = new Map<string, Place>();
    let size = 0;
    return {
      async add(name, content) {
        writeAll(file, content, size);
        places.set(name, [size, content.length]);
        size += content.length;
      },
      async finish() {
        file.flush();
        file.close();
        if (places.size > 0) await writeList(directory, key, places);
        else await discard(directory, key);
      },
      async cancel() {
        file.close();
        await discard(directory, key);
      },
      keep: () => directory.removeEntry(markOf(key)).catch(() => {}),
    };
  }

  /**
   * Deletes packs that a killed app has left unfinished, unless their cards were stored. All other packs
   * stay, even if the collection does not know their files: it may be damaged. Call it only while nothing is
   * being added.
   *
   * @param areInCollection Whether the collection has any of these files. It has either all files of a
   * pack, or none.
   */
  async removeUnfinished(areInCollection: (names: readonly string[]) => Promise<boolean>) {
    await this.refresh();
    const directory = await this.directory();
    const marks: string[] = [];
    for await (const name of directory.keys()) if (name.endsWith(markEnding)) marks.push(name);
    for (const mark of marks) {
      const key = mark.slice(0, -markEnding.length) + listEnding;
      const pack = this.packs.get(key);
      if (pack && (await areInCollection([...pack.places.keys()]))) await directory.removeEntry(mark);
      else await discard(directory, key);
    }
  }
}

const listEnding = ".json";
/** The extension of a marker file, which exists until the cards of a pack are stored. */
const markEnding = ".begun";
const contentOf = (key: string) => `${key.slice(0, -listEnding.length)}.media`;
const markOf = (key: string) => key.slice(0, -listEnding.length) + markEnding;
const temporaryNameOf = (key: string) => `${key}.new`;

async function readPack(directory: FileSystemDirectoryHandle, key: string): Promise<Pack> {
  const [list, file] = await Promise.all(
    [key, contentOf(key)].map(async (name) => (await directory.getFileHandle(name)).getFile()),
  );
  return { file: file!, places: new Map(JSON.parse(await list!.text()) as [string, Place][]) };
}

async function writeList(
  directory: FileSystemDirectoryHandle,
  key: string,
  places: ReadonlyMap<string, Place>,
) {
  // Written under a temporary name, so that an interrupted write leaves no incomplete list.
  const handle = await directory.getFileHandle(temporaryNameOf(key), { create: true });
  const file = await (handle as WorkerFileHandle).createSyncAccessHandle();
  try {
    writeAll(file, new TextEncoder().encode(JSON.stringify([...places])), 0);
    file.flush();
  } finally {
    file.close();
  }
  await (handle as WorkerFileHandle).move(directory, key);
}

async function discard(directory: FileSystemDirectoryHandle, key: string) {
  // The list is deleted first, since a pack without one is ignored.
  for (const name of [key, temporaryNameOf(key), contentOf(key), markOf(key)])
    await directory.removeEntry(name).catch(ignoreMissing);
}

function ignoreMissing(error: unknown): undefined {
  if (!(error instanceof DOMException && error.name === "NotFoundError")) throw error;
}
