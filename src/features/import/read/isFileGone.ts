/** Whether the picked file was deleted, moved or changed. */
export function isFileGone(error: unknown): boolean {
  return error instanceof DOMException && ["NotReadableError", "NotFoundError"].includes(error.name);
}
