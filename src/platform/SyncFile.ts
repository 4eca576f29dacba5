/** A file in the browser's private file system, with synchronous access for workers. */
export interface SyncFile {
  read(into: Uint8Array, options: { at: number }): number;
  write(content: Uint8Array<ArrayBuffer>, options: { at: number }): number;
  getSize(): number;
  truncate(size: number): void;
  flush(): void;
  close(): void;
}

/** TypeScript lacks `move`, and knows `createSyncAccessHandle` only in projects for workers. */
export interface WorkerFileHandle extends FileSystemFileHandle {
  move(folder: FileSystemDirectoryHandle, name: string): Promise<void>;
  createSyncAccessHandle(): Promise<SyncFile>;
}

export function readFrom(file: SyncFile, at: number, length: number): Uint8Array<ArrayBuffer> {
  const bytes = new Uint8Array(length);
  file.read(bytes, { at });
  return bytes;
}

/** On a full disk, browsers write only a part. Chromium then returns a negative error code, as a huge number. */
export function writeAll(file: SyncFile, content: Uint8Array<ArrayBuffer>, at: number) {
  if (file.write(content, { at }) !== content.length)
    throw new DOMException("The disk is full", "QuotaExceededError");
}

/** Also flushes the file, so that the content survives a crash. */
export function writeThrough(file: SyncFile, content: Uint8Array<ArrayBuffer>, at: number) {
  writeAll(file, content, at);
  file.flush();
}
