/** An open file for the engine, which only reads. */
interface OpenFile {
  readonly file: File;
  position: number;
  /** The part that was read last. */
  start: number;
  bytes: Uint8Array;
}

/** Exists only in workers, so the types for pages lack it. */
declare class FileReaderSync {
  readAsArrayBuffer(part: Blob): ArrayBuffer;
}

const megabyte = 1024 * 1024;
const constants = {
  O_RDONLY: 0,
  O_WRONLY: 1,
  O_RDWR: 2,
  O_CREAT: 64,
  O_EXCL: 128,
  O_NOCTTY: 256,
  O_TRUNC: 512,
  O_APPEND: 1024,
  O_SYNC: 1052672,
  O_NOFOLLOW: 131072,
};

const never = new Date(0);
const describe = (file?: File) => ({
  dev: 1,
  ino: 1,
  mode: file ? 0o100644 : 0o40755,
  nlink: 1,
  size: file?.size ?? 0,
  blksize: 4096,
  blocks: 1,
  atime: never,
  mtime: never,
  ctime: never,
  isDirectory: () => !file,
  isFile: () => !!file,
  isSymbolicLink: () => false,
});

/**
 * Provides the parts of Node that the engine needs, so that it runs in a worker. It finds `files` by their
 * paths. They are read in parts, since some phones lack the memory for two copies of a model.
 */
export function pretendNode(files: ReadonlyMap<string, File>) {
  const openFiles = new Map<number, OpenFile>();
  const reader = new FileReaderSync();
  let lastDescriptor = 10;

  const find = (path: string): File => {
    const file = files.get(path);
    if (!file) throw Object.assign(new Error(`ENOENT: ${path}`), { code: "ENOENT" });
    return file;
  };
  const stat = (path: string) => (path === "/" ? describe() : describe(find(path)));

  /** Reads large parts. The engine requests a few kilobytes at a time, and each read takes a millisecond. */
  function read(openFile: OpenFile, at: number, length: number): Uint8Array {
    const { file, start, bytes } = openFile;
    if (at < start || at + length > start + bytes.length) {
      const end = Math.min(file.size, at + Math.max(length, 4 * megabyte));
      openFile.start = at;
      openFile.bytes = new Uint8Array(reader.readAsArrayBuffer(file.slice(at, end)));
    }
    return openFile.bytes.subarray(at - openFile.start, at - openFile.start + length);
  }

  const fs = {
    constants,
    statSync: stat,
    lstatSync: stat,
    fstatSync: (descriptor: number) => describe(openFiles.get(descriptor)?.file),
    openSync(path: string) {
      lastDescriptor += 1;
      openFiles.set(lastDescriptor, { file: find(path), position: 0, start: 0, bytes: new Uint8Array() });
      return lastDescriptor;
    },
    closeSync: (descriptor: number) => void openFiles.delete(descriptor),
    readSync(
      descriptor: number,
      into: ArrayBufferView,
      offset: number,
      length: number,
      at?: number | bigint | null,
    ) {
      const openFile = openFiles.get(descriptor)!;
      const bytes = read(openFile, Number(at ?? openFile.position), length);
      new Uint8Array(into.buffer, into.byteOffset, into.byteLength).set(bytes, offset);
      if (at === undefined || at === null) openFile.position += bytes.length;
      return bytes.length;
    },
    // The engine's messages are already in the console.
    writeSync: (_descriptor: number, _from: unknown, _offset: number, length: number) => length,
  };
  const path = {
    isAbsolute: (name: string) => name.startsWith("/"),
    normalize: (name: string) => name,
    dirname: (name: string) => name.replace(/\/[^/]*$/, "") || "/",
    basename: (name: string) => name.replace(/.*\//, ""),
    join: (...parts: string[]) => parts.join("/"),
  };
  const modules: Readonly<Record<string, unknown>> = {
    fs,
    path,
    crypto: { randomFillSync: (bytes: Uint8Array<ArrayBuffer>) => crypto.getRandomValues(bytes) },
  };
  Object.assign(self, {
    process: {
      versions: { node: "20" },
      argv: ["node"],
      platform: "linux",
      binding: () => ({ fs: constants }),
      cwd: () => "/",
      on() {},
    },
    __filename: "/engine.js",
    __dirname: "/",
    require: (name: string) => modules[name],
  });
}
