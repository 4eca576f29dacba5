/** In lower-case hexadecimal, as in the table `media`. */
export async function sha1(content: Uint8Array<ArrayBuffer>): Promise<string> {
  const digest = new Uint8Array(await crypto.subtle.digest("SHA-1", content));
  return Array.from(digest, (byte) => byte.toString(16).padStart(2, "0")).join("");
}
