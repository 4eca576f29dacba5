/** The body of an answer from elsewhere, which may never end: it is given up where it is larger than it can be. */
export async function readUpTo(most: number, { body }: Response): Promise<Uint8Array> {
  const parts: Uint8Array[] = [];
  let size = 0;
  // Whoever leaves the loop early ends the answer, too.
  for await (const part of body ?? []) {
    size += part.length;
    if (size > most) throw new Error(`An answer is larger than ${most} bytes`);
    parts.push(part);
  }
  return new Uint8Array(Buffer.concat(parts));
}
