import { attributeOf, findElements, type HtmlElement } from "../../../../core/text/html";
import { webLink } from "../../../../core/text/webLink";
import { isFromWeb } from "./mediaReference";

/** The file or URL that an element or one of its children refers to. */
export const mediaSourceOf = (element: HtmlElement): string | undefined =>
  findElements([element], (each) => attributeOf(each, "src") !== undefined)
    .map((each) => attributeOf(each, "src")!)
    .at(0);

/** The URL of a video or page that a card embeds from the web. The app shows a link instead of loading it. */
export function webEmbedOf(element: HtmlElement): URL | undefined {
  const source = mediaSourceOf(element) ?? "";
  // Embed codes often omit the protocol.
  const link = isFromWeb(source) && webLink(source.trim().replace(/^\/\//, "https://"));
  return link ? new URL(link) : undefined;
}
