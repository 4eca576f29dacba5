import { attributeOf, findElements, type HtmlElement } from "../../../../core/text/html";
import { webLink } from "../../../../core/text/webLink";
import { isFromWeb } from "./mediaReference";

/** The file or address that an element, or a part of it, names. */
export const sourceOf = (element: HtmlElement): string | undefined =>
  findElements([element], (each) => attributeOf(each, "src") !== undefined)
    .map((each) => attributeOf(each, "src")!)
    .at(0);

/** The film or page that a card embeds from the web. The app loads none of them into a card, but says where they are. */
export function webFilmOf(element: HtmlElement): URL | undefined {
  const source = sourceOf(element) ?? "";
  // Players are often embedded by an address without a protocol.
  const link = isFromWeb(source) && webLink(source.trim().replace(/^\/\//, "https://"));
  return link ? new URL(link) : undefined;
}
