import { BlockList, isIPv4, isIPv6 } from "node:net";
import { hostname, networkInterfaces } from "node:os";
import { domainToASCII } from "node:url";

/** Addresses that nobody on the internet has: those of homes, schools, offices and tests. */
export const localNetworks = [
  ["10.0.0.0", 8],
  ["100.64.0.0", 10],
  ["127.0.0.0", 8],
  ["169.254.0.0", 16],
  ["172.16.0.0", 12],
  ["192.0.2.0", 24],
  ["192.168.0.0", 16],
  ["::1", 128],
  ["fc00::", 7],
] as const;
/** Names that only a local network knows, and all that end like them. */
export const localNames = ["localhost", "local"];

const local = new BlockList();
for (const [address, bits] of localNetworks) local.addSubnet(address, bits, familyOf(address));
function familyOf(address: string) {
  return isIPv6(address) ? "ipv6" : "ipv4";
}
export const isLocal = (address: string) => local.check(address, familyOf(address));

/** Bridges to virtual machines and tunnels: no phone comes that way. */
const isInside = /^(docker|br-|veth|virbr|vmnet|vbox|utun|tun|tap|zt|tailscale)|vEthernet|VirtualBox|VMware/i;

/**
 * By what this machine can be reached in its own network, what phones most likely use first. Some universities give
 * each laptop an address of the internet; it counts where there is no other that phones could use.
 */
export function ownAddresses(interfaces = networkInterfaces()) {
  const found = Object.entries(interfaces)
    .flatMap(([name, addresses = []]) =>
      addresses
        .filter(({ address, internal }) => !internal && (isLocal(address) || isIPv4(address)))
        .map(({ address }) => ({ address, rank: (isIPv6(address) ? 4 : 0) + (isInside.test(name) ? 2 : 0) })),
    )
    .filter(({ address }, _, all) => isLocal(address) || !all.some((other) => !other.rank && isLocal(other.address)));
  const nearest = (address: string) => (address.startsWith("192.168.") ? 0 : 1);
  return found.sort((a, b) => a.rank - b.rank || nearest(a.address) - nearest(b.address)).map(({ address }) => address);
}

/** A computer may be called 小明的电脑, which stands in a certificate as it does in an address: in plain letters. */
export function ownNames(called = hostname()) {
  const name = domainToASCII(`${called.split(".")[0]}.local`);
  return ["localhost", ...(/^[a-z0-9_][\w-]{0,62}\.local$/.test(name) ? [name] : [])];
}
