import type { AppUpdateInfo } from "../../../core/net/contract/version";

/** URL schemes that open a phone's app store. */
const storeSchemes = /^(?:market|appmarket|mimarket|oppomarket|vivomarket|tmast):\/\//i;

const isSafe = (address: string) => /^https:\/\//i.test(address) && URL.canParse(address);

/** Opens a page, a store or a file with the newer version. Returns false if the server sent no safe link. */
export function openUpdateLink({
  landing_url,
  store_url,
  download_url,
  self_update_enabled,
}: AppUpdateInfo): boolean {
  const address = [
    isSafe(landing_url) && landing_url,
    (isSafe(store_url) || storeSchemes.test(store_url)) && store_url,
    self_update_enabled && isSafe(download_url) && download_url,
  ].find((each) => each);
  if (!address) return false;
  const link = Object.assign(document.createElement("a"), {
    href: address,
    target: "_blank",
    rel: "noopener",
  });
  link.click();
  return true;
}
