import { type LookupAddress, type LookupOptions, promises } from "node:dns";
import { Agent } from "node:https";
import { BlockList, isIP } from "node:net";

/**
 * Protects against SSRF. The addresses of push services come from phones, so an attacker could direct
 * requests of the server to itself or to its internal network.
 */
const internal = new BlockList();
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
  internal.addSubnet(address, prefix);
for (const [address, prefix] of [
  ["::", 96],
  // These contain IPv4 addresses, which may be internal.
  ["64:ff9b::", 96],
  ["64:ff9b:1::", 48],
  ["2002::", 16],
  ["fc00::", 7],
  ["fe80::", 10],
  ["fec0::", 10],
  ["ff00::", 8],
] as const)
  internal.addSubnet(address, prefix, "ipv6");

const isPublic = (address: string) => !internal.check(address, isIP(address) === 6 ? "ipv6" : "ipv4");

/** Whether the URL itself is allowed. `publicAgent` checks the addresses behind a hostname. */
export function mayBePublic(url: string): boolean {
  const { protocol, hostname } = new URL(url);
  const host = hostname.replace(/^\[|\]$/g, "");
  return protocol === "https:" && (isIP(host) === 0 || isPublic(host));
}

/**
 * Queries DNS servers directly. The system's lookup occupies one of the few threads of Node's pool for as
 * long as an attacker's DNS server does not respond.
 */
export const resolver = new promises.Resolver({ timeout: 2000, tries: 1 });

async function publicAddressesOf(host: string): Promise<LookupAddress[]> {
  const results = await Promise.allSettled([resolver.resolve4(host), resolver.resolve6(host)]);
  const addresses = results.flatMap((result) => (result.status === "fulfilled" ? result.value : []));
  if (addresses.length === 0) throw new Error(`DNS has no address of ${host}`);
  if (!addresses.every(isPublic)) throw new Error(`${host} resolves to an internal address`);
  return addresses.map((address) => ({ address, family: isIP(address) }));
}

type LookupCallback = (error: Error | null, address: string | LookupAddress[], family?: number) => void;

/** Connects to the address that was checked. A second lookup could return another one (DNS rebinding). */
export const publicAgent = new Agent({
  keepAlive: true,
  // Untrusted servers could keep connections open for ever, and each takes memory.
  timeout: 5000,
  lookup(host: string, { all }: LookupOptions, callback: LookupCallback) {
    publicAddressesOf(host).then(
      (addresses) =>
        all ? callback(null, addresses) : callback(null, addresses[0]!.address, addresses[0]!.family),
      (error) => callback(error, []),
    );
  },
});
