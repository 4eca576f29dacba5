/** The folder of all voice models. Page and workers each open it: Safari cannot send one to the other. */
export async function openVoiceModels(): Promise<FileSystemDirectoryHandle> {
  const root = await navigator.storage.getDirectory();
  return root.getDirectoryHandle("stt", { create: true });
}
