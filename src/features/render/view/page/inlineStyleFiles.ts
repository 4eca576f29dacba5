import { asDataUri } from "../../../../platform/asDataUri";
import { styleFilesOf } from "../../styleFiles";

/** No file name is longer. Without limits, the search could take forever on a malicious style sheet. */
const reference =
  /url\(\s{0,9}(?:"([^"]{0,300})"|'([^']{0,300})'|&quot;(.{0,300}?)&quot;|([^)"'\s]{0,300}))\s{0,9}\)/g;

type ReadFile = (reference: string) => Promise<Blob | undefined>;

/** Inlines the style sheets, fonts and pictures that styles refer to. Missing files stay references. */
export async function inlineStyleFiles(markup: string, read: ReadFile): Promise<string> {
  const text = await inlineSheets(markup, read);
  const references = new Map(Array.from(text.matchAll(reference), ([whole, ...names]) => [whole, names]));
  const inline = async ([whole, names]: [string, string[]]): Promise<[string, string]> => {
    const name = names.find((each) => each !== undefined) ?? "";
    const blob = /^(data:|#|$)/i.test(name) ? undefined : await read(name);
    return [whole, blob ? `url(${await asDataUri(blob)})` : whole];
  };
  const files = new Map(await Promise.all([...references].map(inline)));
  return text.replace(reference, (whole) => files.get(whole) ?? whole);
}

async function inlineSheets(markup: string, read: ReadFile): Promise<string> {
  let text = markup;
  for (const { source, name } of styleFilesOf(markup)) {
    const css = await (await read(name))?.text();
    if (css === undefined) continue;
    const isLink = source.startsWith("<");
    text = text.replace(source, () =>
      isLink ? `<style>${css.replace(/<(?=\/style)/gi, "<\\")}</style>` : css,
    );
  }
  return text;
}
