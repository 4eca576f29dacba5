/** A file of the device's private file system that a worker writes in place. */
export interface SyncFile {
  read(into: Uint8Array, options: { at: number }): number;
  write(content: Uint8Array<ArrayBuffer>, options: { at: number }): number;
  getSize(): number;
  truncate(size: number): void;
  flush(): void;
  close(): void;
}

/** TypeScript does not know `move`, and the other function only where there is nothing but workers. */
export interface WorkerFileHandle extends FileSystemFileHandle {
  move(folder: FileSystemDirectoryHandle, name: string): Promise<void>;
  createSyncAccessHandle(): Promise<SyncFile>;
}

export function readFrom(file: SyncFile, at: number, length: number): Uint8Array<ArrayBuffer> {
  const bytes = new Uint8Array(length);
  file.read(bytes, { at });
  return bytes;
}

export function writeAll(file: SyncFile, content: Uint8Array<ArrayBuffer>, at: number) {
  if (file.write(content, { at }) < content.length)
    throw new DOMException("The disk is full", "QuotaExceededError");
}

/** So that it is there whatever happens to the phone now. */
export function writeThrough(file: SyncFile, content: Uint8Array<ArrayBuffer>, at: number) {
  writeAll(file, content, at);
  file.flush();
}
