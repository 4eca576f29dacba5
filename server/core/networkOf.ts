import { isIPv4, isIPv6 } from "node:net";

/**
 * Returns the network by which limits count an address. For IPv6, that is the /64: each user owns all 2^64
 * addresses of one.
 */
export function networkOf(address: string): string {
  // Some proxies append the port, which changes with each connection.
  const [, bare] = address.match(/^\[(.+)\](?::\d+)?$/) ?? address.match(/^([\d.]+):\d+$/) ?? [];
  const plain = (bare ?? address).split("%")[0]!;
  const embedded = plain.match(/^::ffff:([\d.]+)$/i)?.[1];
  if (embedded && isIPv4(embedded)) return embedded;
  if (!isIPv6(plain)) return plain;
  const [head, tail] = plain.split("::").map((part) => part.split(":").filter(Boolean));
  const missing = tail ? 8 - head!.length - tail.length : 0;
  const groups = [...head!, ...Array(missing).fill("0"), ...(tail ?? [])];
  return `${groups
    .slice(0, 4)
    .map((group) => Number.parseInt(group, 16).toString(16))
    .join(":")}::/64`;
}
