import { parseFragment } from "parse5";
import { Fault } from "./Fault.js";
import { openZip } from "./openZip.js";
import { readHtml } from "./readHtml.js";

/** The elements of some XML that have this name, whatever stands before its colon. */
function* find(node, name) {
  if (node.nodeName?.split(":").at(-1) === name) yield node;
  for (const child of node.childNodes ?? []) yield* find(child, name);
}

const attribute = (element, name) => element?.attrs.find((each) => each.name === name)?.value;
/** It reads XML well enough, once no element closes itself. */
const parseXml = (xml) =>
  parseFragment(
    xml.replace(/<[^<>]*>/g, (tag) => {
      const [, name] = (tag.endsWith("/>") && /^<([\w:-]+)/.exec(tag)) || [];
      return name ? `${tag.slice(0, -2)}></${name}>` : tag;
    }),
  );

/** A book is a package of pages, and a list that says in which order they are read. */
export async function* readEpub(bytes) {
  const zip = await openZip(bytes);
  const container = parseXml((await zip.text("META-INF/container.xml")) ?? "");
  const [root] = find(container, "rootfile");
  const place = attribute(root, "full-path") ?? "";
  const book = parseXml((await zip.text(place)) ?? "");
  // Comics may have pages that are pictures.
  const texts = [...find(book, "item")].filter(
    (item) => !attribute(item, "media-type")?.startsWith("image/"),
  );
  const addresses = new Map(texts.map((item) => [attribute(item, "id"), attribute(item, "href")]));
  /** Each is read once, however often a book names it. */
  const pages = new Set();
  for (const reference of find(book, "itemref")) {
    const address = addresses.get(attribute(reference, "idref"));
    if (!address || attribute(reference, "linear") === "no") continue;
    // As a page would find its neighbour.
    const { pathname } = new URL(address, `file:///${place}`);
    const page = pages.has(pathname) ? undefined : await zip.text(decodeURIComponent(pathname.slice(1)));
    if (page === undefined) continue;
    pages.add(pathname);
    yield* readHtml(page);
  }
  if (pages.size === 0 && (await zip.text("META-INF/encryption.xml"))) throw new Fault("locked");
  await zip.close();
}
