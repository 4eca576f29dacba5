import { lookup } from "node:dns/promises";
import { BlockList, isIP } from "node:net";

const own = new BlockList();
for (const [address, prefix] of [
  ["0.0.0.0", 8],
  ["10.0.0.0", 8],
  ["100.64.0.0", 10],
  ["127.0.0.0", 8],
  ["169.254.0.0", 16],
  ["172.16.0.0", 12],
  ["192.0.0.0", 24],
  ["192.168.0.0", 16],
  ["198.18.0.0", 15],
  ["224.0.0.0", 3],
] as const)
  own.addSubnet(address, prefix);
for (const [address, prefix] of [
  ["::", 127],
  ["64:ff9b::", 96],
  ["fc00::", 7],
  ["fe80::", 10],
  ["ff00::", 8],
] as const)
  own.addSubnet(address, prefix, "ipv6");

const isPublic = (address: string) => !own.check(address, isIP(address) === 6 ? "ipv6" : "ipv4");

/**
 * Addresses to send to come from phones, so from anybody. They must not lead to what only this server can reach: other
 * machines of its network, or itself.
 */
export async function isPublicAddress(url: string): Promise<boolean> {
  const { protocol, hostname } = new URL(url);
  if (protocol !== "https:") return false;
  const host = hostname.replace(/^\[|\]$/g, "");
  if (isIP(host)) return isPublic(host);
  const found = await lookup(host, { all: true }).catch(() => []);
  return found.length > 0 && found.every(({ address }) => isPublic(address));
}
