/** Reads the body of another server's response. Throws beyond `max` bytes, since it might never end. */
export async function readUpTo(max: number, { body }: Response): Promise<Uint8Array> {
  const parts: Uint8Array[] = [];
  let size = 0;
  // An error inside the loop also cancels the response.
  for await (const part of body ?? []) {
    size += part.length;
    if (size > max) throw new Error(`The response is larger than ${max} bytes`);
    parts.push(part);
  }
  return new Uint8Array(Buffer.concat(parts));
}
