import { parseFragment } from "parse5";
import { DocumentError } from "./DocumentError.js";
import { openZip } from "./openZip.js";
import { readHtml } from "./readHtml.js";

/** Finds the XML elements with this name, with any namespace prefix. */
function* findElements(node, name) {
  if (node.nodeName?.split(":").at(-1) === name) yield node;
  for (const child of node.childNodes ?? []) yield* findElements(child, name);
}

const attribute = (element, name) => element?.attrs.find((each) => each.name === name)?.value;
/** Parses XML with the HTML parser, which does not know self-closing tags: `<a/>` becomes `<a></a>`. */
const parseXml = (xml) =>
  parseFragment(
    xml.replace(/<[^<>]*>/g, (tag) => {
      const [, name] = (tag.endsWith("/>") && /^<([\w:-]+)/.exec(tag)) || [];
      return name ? `${tag.slice(0, -2)}></${name}>` : tag;
    }),
  );

/** An EPUB is a ZIP file of HTML pages, with a list of their order. */
export async function* readEpub(bytes) {
  const zip = await openZip(bytes);
  const container = parseXml((await zip.text("META-INF/container.xml")) ?? "");
  const [root] = findElements(container, "rootfile");
  const bookPath = attribute(root, "full-path") ?? "";
  const book = parseXml((await zip.text(bookPath)) ?? "");
  // Some pages of comics are pictures.
  const texts = [...findElements(book, "item")].filter(
    (item) => !attribute(item, "media-type")?.startsWith("image/"),
  );
  const addresses = new Map(texts.map((item) => [attribute(item, "id"), attribute(item, "href")]));
  /** Reads each page once, even if the book lists it many times. */
  const pages = new Set();
  for (const reference of findElements(book, "itemref")) {
    const address = addresses.get(attribute(reference, "idref"));
    if (!address || attribute(reference, "linear") === "no") continue;
    // Addresses are relative to the file that lists them.
    const { pathname } = new URL(address, `file:///${bookPath}`);
    const page = pages.has(pathname) ? undefined : await zip.text(decodeURIComponent(pathname.slice(1)));
    if (page === undefined) continue;
    pages.add(pathname);
    yield* readHtml(page);
  }
  if (pages.size === 0 && (await zip.text("META-INF/encryption.xml"))) throw new DocumentError("locked");
  await zip.close();
}
