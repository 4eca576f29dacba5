import type { SttRecognizer } from "./SttRecognizer";

export async function openModelRecognizer(_folder: FileSystemDirectoryHandle): Promise<SttRecognizer> {
  throw new Error("not yet");
}
