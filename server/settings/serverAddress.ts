/**
 * Reads SERVER_ADDRESS while the app is built: the address of its server, such as `https://example.org`. By
 * default, the app uses the server that it was loaded from.
 */
export function readServerAddress(): string {
  const address = process.env.SERVER_ADDRESS;
  if (!address) return "";
  if (!URL.canParse(address))
    throw new Error(`SERVER_ADDRESS must be a whole address, such as https://example.org, not "${address}"`);
  const { protocol, hostname, origin } = new URL(address);
  const isLocal = hostname === "localhost" || hostname === "127.0.0.1" || hostname === "[::1]";
  if (protocol === "https:" || (protocol === "http:" && isLocal)) return origin;
  throw new Error(
    `SERVER_ADDRESS must begin with https://. Otherwise, passwords could be intercepted: ${address}`,
  );
}
