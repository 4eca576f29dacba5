import { type WorkerFileHandle, writeAll } from "./SyncFile";

/** Files that arrive together. They are there once `finish` is done; `cancel`, also afterwards, leaves nothing of them. */
export interface MediaBatch {
  /** The name must not be in use. */
  add(name: string, content: Uint8Array<ArrayBuffer>): Promise<void>;
  finish(): Promise<void>;
  cancel(): Promise<void>;
  /** Their cards are stored, so they stay. It never fails: the next start finds out by itself. */
  keep(): Promise<void>;
}

type Place = readonly [start: number, size: number];

interface Pack {
  readonly file: File;
  readonly places: ReadonlyMap<string, Place>;
}

/**
 * Media out of one import lie one after the other in one file, with a list of their names beside it. To create a file
 * costs a phone several milliseconds, and a deck may bring ten thousand. A pack never changes once it is there.
 */
export class MediaPacks {
  private readonly packs = new Map<string, Pack>();

  constructor(private readonly directory: () => Promise<FileSystemDirectoryHandle>) {}

  /** Knows the packs that it has met; `refresh` looks for new ones, which another thread may have made. */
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

  /** By the key with which a pack can be removed. */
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
        // A damaged list keeps no other pictures away.
        if (error instanceof SyntaxError) return undefined;
        // At start-up, the worker removes packs while the page already looks for pictures.
        return ignoreMissing(error);
      });
      if (pack) this.packs.set(key, pack);
    }
  }

  /** Works in a worker only: elsewhere, the browser writes no file without a detour. */
  async begin(): Promise<MediaBatch> {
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
   * What an app that was killed had begun, unless its cards came in. All other packs stay, whatever the collection says: it
   * may have been damaged. Only where nothing is being added.
   *
   * @param areKnown Whether the collection has any file of these names. It got all files of a pack together, or none.
   */
  async removeUnfinished(areKnown: (names: readonly string[]) => Promise<boolean>) {
    await this.refresh();
    const directory = await this.directory();
    const marks: string[] = [];
    for await (const name of directory.keys()) if (name.endsWith(markEnding)) marks.push(name);
    for (const mark of marks) {
      const key = mark.slice(0, -markEnding.length) + listEnding;
      const pack = this.packs.get(key);
      if (pack && (await areKnown([...pack.places.keys()]))) await directory.removeEntry(mark);
      else await discard(directory, key);
    }
  }
}

const listEnding = ".json";
/** Of a file that is there as long as a pack may come to nothing. */
const markEnding = ".begun";
const contentOf = (key: string) => `${key.slice(0, -listEnding.length)}.media`;
const markOf = (key: string) => key.slice(0, -listEnding.length) + markEnding;
const unfinished = (key: string) => `${key}.new`;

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
  // Under its own name it is there as a whole, or not at all.
  const handle = await directory.getFileHandle(unfinished(key), { create: true });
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
  // Without its list, a pack is not there; so the list goes first.
  for (const name of [key, unfinished(key), contentOf(key), markOf(key)])
    await directory.removeEntry(name).catch(ignoreMissing);
}

function ignoreMissing(error: unknown): undefined {
  if (!(error instanceof DOMException && error.name === "NotFoundError")) throw error;
}
