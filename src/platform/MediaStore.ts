/** The collection's pictures, sounds and videos, each under one plain file name. */
export interface MediaStore {
  read(name: string): Promise<Blob | undefined>;
  /** Replaces a file of that name. */
  write(name: string, content: Blob | Uint8Array<ArrayBuffer>): Promise<void>;
  remove(name: string): Promise<void>;
  names(): Promise<string[]>;
}

const folderName = "collection.media";

/** The folder in the device's private file system; works in the page and in workers. */
export async function getCollectionMediaDirectory(): Promise<FileSystemDirectoryHandle> {
  const root = await navigator.storage.getDirectory();
  return root.getDirectoryHandle(folderName, { create: true });
}

const isMissing = (error: unknown) => error instanceof DOMException && error.name === "NotFoundError";

export function deviceMediaStore(): MediaStore {
  let opening: Promise<FileSystemDirectoryHandle> | undefined;
  const directory = () => {
    opening ??= getCollectionMediaDirectory();
    return opening;
  };
  return {
    async read(name) {
      try {
        const handle = await (await directory()).getFileHandle(name);
        return await handle.getFile();
      } catch (error) {
        // A name that the file system cannot hold is a file that is not there.
        if (isMissing(error) || error instanceof TypeError) return undefined;
        throw error;
      }
    },
    async write(name, content) {
      const handle = await (await directory()).getFileHandle(name, { create: true });
      const file = await handle.createWritable();
      await file.write(content);
      await file.close();
    },
    async remove(name) {
      await (await directory()).removeEntry(name).catch((error) => {
        if (!isMissing(error)) throw error;
      });
    },
    async names() {
      const names: string[] = [];
      for await (const name of (await directory()).keys()) names.push(name);
      return names;
    },
  };
}

export function memoryMediaStore(files: Record<string, Blob> = {}): MediaStore {
  const stored = new Map(Object.entries(files));
  return {
    read: async (name) => stored.get(name),
    write: async (name, content) => {
      stored.set(name, content instanceof Blob ? content : new Blob([content]));
    },
    remove: async (name) => {
      stored.delete(name);
    },
    names: async () => [...stored.keys()],
  };
}
