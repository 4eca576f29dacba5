/** The file that was picked is no longer there, or has changed. */
export function isLost(error: unknown): boolean {
  return error instanceof DOMException && ["NotReadableError", "NotFoundError"].includes(error.name);
}
