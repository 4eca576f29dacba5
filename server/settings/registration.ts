/**
 * Reads REGISTRATION_NUMBER and REGISTRY_ADDRESS while the app is built: the number under which a site in
 * China is registered, and the address where it can be looked up.
 */
export function readRegistration() {
  const { REGISTRATION_NUMBER: number = "", REGISTRY_ADDRESS: address = "https://beian.miit.gov.cn/" } =
    process.env;
  if (!/^https?:/.test(address) || !URL.canParse(address))
    throw new Error(`REGISTRY_ADDRESS must be the address of a website: ${address}`);
  return { number: number.trim(), address };
}
