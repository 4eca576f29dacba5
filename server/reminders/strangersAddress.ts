import { type LookupAddress, type LookupOptions, promises } from "node:dns";
import { Agent } from "node:https";
import { BlockList, isIP } from "node:net";

/**
 * Addresses to send to come from phones, so from anybody. They must not lead to what only this server can reach: other
 * machines of its network, or itself.
 */
const inner = new BlockList();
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
  inner.addSubnet(address, prefix);
for (const [address, prefix] of [
  ["::", 96],
  // These lead on to addresses of the older kind, which may be any.
  ["64:ff9b::", 96],
  ["64:ff9b:1::", 48],
  ["2002::", 16],
  ["fc00::", 7],
  ["fe80::", 10],
  ["fec0::", 10],
  ["ff00::", 8],
] as const)
  inner.addSubnet(address, prefix, "ipv6");

const isPublic = (address: string) => !inner.check(address, isIP(address) === 6 ? "ipv6" : "ipv4");

/** Whether it may be sent to, as far as the address itself tells. Where its name leads, `publicAgent` looks. */
export function mayBePublic(url: string): boolean {
  const { protocol, hostname } = new URL(url);
  const host = hostname.replace(/^\[|\]$/g, "");
  return protocol === "https:" && (isIP(host) === 0 || isPublic(host));
}

/**
 * Asks the name servers itself. The system's own look-up holds one of the few threads that all of this process share, for as
 * long as a stranger's name server keeps silent.
 */
export const resolver = new promises.Resolver({ timeout: 2000, tries: 1 });

async function publicAddressesOf(host: string): Promise<LookupAddress[]> {
  const found = await Promise.allSettled([resolver.resolve4(host), resolver.resolve6(host)]);
  const addresses = found.flatMap((answer) => (answer.status === "fulfilled" ? answer.value : []));
  if (addresses.length === 0) throw new Error(`No address is known of ${host}`);
  if (!addresses.every(isPublic)) throw new Error(`${host} leads to an inner network`);
  return addresses.map((address) => ({ address, family: isIP(address) }));
}

type Found = (error: Error | null, address: string | LookupAddress[], family?: number) => void;

/** Connects to the very address that was checked: a second look-up could bring another one. */
export const publicAgent = new Agent({
  keepAlive: true,
  // Strangers' servers would keep theirs open for ever, and each takes some memory.
  timeout: 5000,
  lookup(host: string, { all }: LookupOptions, found: Found) {
    publicAddressesOf(host).then(
      (addresses) =>
        all ? found(null, addresses) : found(null, addresses[0]!.address, addresses[0]!.family),
      (error) => found(error, []),
    );
  },
});
