/**
 * The folder of all voice models. The page and the workers open it separately, since Safari cannot send it.
 */
export async function openVoiceModels(): Promise<FileSystemDirectoryHandle> {
  const root = await navigator.storage.getDirectory();
  return root.getDirectoryHandle("stt", { create: true });
}
