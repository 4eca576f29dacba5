import { asDataUri } from "../../../../platform/asDataUri";

/** No name is so long, and without a limit a stranger's styles could keep the search busy for ever. */
const reference =
  /url\(\s{0,9}(?:"([^"]{0,300})"|'([^']{0,300})'|&quot;(.{0,300}?)&quot;|([^)"'\s]{0,300}))\s{0,9}\)/g;

/** Puts the fonts and pictures that styles refer to into the text itself; a missing one stays as written. */
export async function inlineStyleFiles(
  text: string,
  read: (reference: string) => Promise<Blob | undefined>,
): Promise<string> {
  const references = new Map(Array.from(text.matchAll(reference), ([whole, ...names]) => [whole, names]));
  const inline = async ([whole, names]: [string, string[]]): Promise<[string, string]> => {
    const name = names.find((each) => each !== undefined) ?? "";
    const blob = /^(data:|#|$)/i.test(name) ? undefined : await read(name);
    return [whole, blob ? `url(${await asDataUri(blob)})` : whole];
  };
  const files = new Map(await Promise.all([...references].map(inline)));
  return text.replace(reference, (whole) => files.get(whole) ?? whole);
}
