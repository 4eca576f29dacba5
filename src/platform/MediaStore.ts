import { type MediaBatch, MediaPacks } from "./MediaPacks";

/** The collection's pictures, sounds and videos, each under one plain file name. */
export interface MediaStore {
  read(name: string): Promise<Blob | undefined>;
  /** Whether the file is stored separately. A file of an import may be deleted with the import's notes. */
  isOwn(name: string): Promise<boolean>;
  /** Replaces an existing file. */
  write(name: string, content: Blob | Uint8Array<ArrayBuffer>): Promise<void>;
  /** Does nothing if the file does not exist or belongs to an import. */
  remove(name: string): Promise<void>;
  names(): Promise<string[]>;
  /** For many new files. Much faster than writing them one by one. */
  writeMany(): Promise<MediaBatch>;
}

const folderName = "collection.media";

export const mediaPacks = new MediaPacks(async () =>
  (await navigator.storage.getDirectory()).getDirectoryHandle("collection.packs", { create: true }),
);

/** Works in the page and in workers. */
async function getCollectionMediaDirectory(): Promise<FileSystemDirectoryHandle> {
  const root = await navigator.storage.getDirectory();
  return root.getDirectoryHandle(folderName, { create: true });
}

const isMissing = (error: unknown) => error instanceof DOMException && error.name === "NotFoundError";

export function deviceMediaStore(): MediaStore {
  let cachedDirectory: FileSystemDirectoryHandle | undefined;
  const directory = async () => {
    cachedDirectory ??= await getCollectionMediaDirectory();
    return cachedDirectory;
  };
  async function readOwnFile(name: string) {
    try {
      const handle = await (await directory()).getFileHandle(name);
      return await handle.getFile();
    } catch (error) {
      // A name that the file system does not allow cannot exist.
      if (isMissing(error) || error instanceof TypeError) return undefined;
      throw error;
    }
  }
  return {
    /** Separate files come first, since they are newer than those in packs. */
    async read(name) {
      const found = (await readOwnFile(name)) ?? mediaPacks.read(name);
      if (found) return found;
      await mediaPacks.refresh();
      return mediaPacks.read(name);
    },
    isOwn: async (name) => (await readOwnFile(name)) !== undefined,
    async write(name, content) {
      const handle = await (await directory()).getFileHandle(name, { create: true });
      const file = await handle.createWritable();
      try {
        await file.write(content);
        await file.close();
      } catch (error) {
        // An open file could not be deleted.
        await file.abort().catch(() => {});
        throw error;
      }
    },
    async remove(name) {
      try {
        await (await directory()).removeEntry(name);
      } catch (error) {
        if (!isMissing(error)) throw error;
      }
    },
    async names() {
      await mediaPacks.refresh();
      const names = new Set(mediaPacks.names());
      for await (const name of (await directory()).keys()) names.add(name);
      return [...names];
    },
    writeMany: () => mediaPacks.startBatch(),
  };
}

export function memoryMediaStore(files: Record<string, Blob> = {}): MediaStore {
  const stored = new Map(Object.entries(files));
  return {
    read: async (name) => stored.get(name),
    isOwn: async (name) => stored.has(name),
    write: async (name, content) => {
      stored.set(name, content instanceof Blob ? content : new Blob([content]));
    },
    remove: async (name) => void stored.delete(name),
    names: async () => [...stored.keys()],
    async writeMany() {
      const added = new Map<string, Blob>();
      return {
        add: async (name, content) => void added.set(name, new Blob([content])),
        finish: async () => {
          for (const [name, content] of added) stored.set(name, content);
        },
        cancel: async () => {
          for (const name of added.keys()) stored.delete(name);
        },
        keep: async () => {},
      };
    },
  };
}
