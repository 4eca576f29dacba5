import type * as v from "valibot";
import { ankiCard } from "../../core/db/AnkiCard";
import { ankiNote, fieldSeparator } from "../../core/db/AnkiNote";
import type { CardId, DeckId, NoteId } from "../../core/db/ids";
import { type AnkiNotetype, ankiNotetypeJson } from "../../core/db/notetypes/AnkiNotetype";
import { buildStockNotetypes } from "../../core/db/setup/buildStockNotetypes";
import { type deckContent, type MarketDeckId, marketDeckCards } from "../../core/net/contract/market";
import { resolveServerUrl } from "../../core/net/serverPaths";
import { atom } from "../../core/state/atom";
import { atomFamily } from "../../core/state/atomFamily";
import { pagedList } from "../../core/state/pagedList";
import { decodePercent } from "../../core/text/decodePercent";
import { decodeEntities } from "../../core/text/html";
import { soundName } from "../../core/text/soundName";
import { DailyCardItem } from "../cards/DailyCardItem";
import { marketClient } from "./marketLists";

const pageSize = 20;

/** Sample cards of a market deck. They are rendered with the same restrictions as imported cards. */
export const marketDeckPreview = atomFamily((marketDeckId: MarketDeckId) =>
  pagedList<MarketDeckId, DailyCardItem, CardId>({
    query: atom(marketDeckId),
    pageSize,
    idOf: ({ card }) => card.id,
    async load(get, deck_id, { limit, after }) {
      // Ids count down from −1, so that no two cards share one and none is a card of the collection.
      const start = after ? -after.card.id : 0;
      const size = after ? pageSize : limit;
      const request = { deck_id, page: start / size + 1, size };
      const content = await marketClient(get).call(marketDeckCards, request, { isBackground: true });
      return buildPreviewItems(content, start);
    },
    count: async () => 0,
  }),
);

export function buildPreviewItems(
  content: v.InferOutput<typeof deckContent>,
  start: number,
): DailyCardItem[] {
  const base = content.media_base_url && resolveServerUrl(content.media_base_url);
  const notetypes = new Map(content.notetypes.map((notetype) => [notetype.id, notetype]));
  const stock = buildStockNotetypes();
  return content.items.map((item, index) => {
    const id = -(start + index + 1);
    const texts = item.flds ?? (item.flds_raw ? item.flds_raw.split(fieldSeparator) : []);
    const previewNotetype = notetypes.get(item.notetype_id);
    const notetype = previewNotetype
      ? readNotetype(previewNotetype, texts, base)
      : (stock.find((each) => each.id === item.notetype_id) ?? stock[0]!);
    const note = ankiNote({
      id: id as NoteId,
      guid: `market_note_${item.note_id}`,
      mid: notetype.id,
      tags: item.tags,
      sfld: item.sfld || (texts[0] ?? ""),
      flds: texts.map((text) => withMediaFrom(text, base)),
    });
    const card = ankiCard({ id: id as CardId, nid: id as NoteId, did: 0 as DeckId, ord: item.card_ord });
    return new DailyCardItem({ card, note, notetype });
  });
}

type PreviewNotetype = v.InferOutput<typeof deckContent>["notetypes"][number];

/** Builds the note type for one note, since a template may take the name of a picture from its fields. */
function readNotetype(
  { fields, templates, ...notetype }: PreviewNotetype,
  texts: readonly string[],
  base: string,
): AnkiNotetype {
  const inOrder = <Part extends { ord: number }>(parts: readonly Part[]) =>
    [...parts].sort((a, b) => a.ord - b.ord);
  const values = new Map(inOrder(fields).map(({ name }, position) => [name, texts[position] ?? ""]));
  return ankiNotetypeJson.read({
    ...{ ...notetype, mtimeSecs: 0, usn: -1, sortf: 0 },
    css: withFilesFrom(notetype.css, base),
    flds: inOrder(fields),
    tmpls: inOrder(templates).map((template) => ({
      ...template,
      qfmt: withMediaFrom(template.qfmt, base, values),
      afmt: withMediaFrom(template.afmt, base, values),
    })),
  });
}

const soundTag = new RegExp(String.raw`\[sound:(${soundName})\]`, "gi");
/** A regular expression, since a template is not a complete HTML document. */
const sourceAttribute =
  /(<[a-z](?:[^<>"']|"[^"]*"|'[^']*')*?\ssrc\s*=\s*)(?:"([^"]*)"|'([^']*)'|([^\s"'>]+))/gi;
const styleFile = /\burl\(\s{0,9}["']?([^"')]{1,300})["']?\s{0,9}\)/gi;

/** Replaces the names of media files by their URLs on the server. Templates may take a name from a field. */
function withMediaFrom(text: string, base: string, fields?: ReadonlyMap<string, string>): string {
  const find = (written: string) =>
    addressOf(
      written.replace(
        /\{\{([^{}]*)\}\}/g,
        (reference, key: string) => fields?.get(key.split(":").at(-1)!.trim()) ?? reference,
      ),
      base,
    );
  return text
    .replace(soundTag, (whole, name: string) => {
      const address = find(name);
      return address ? `[sound:${address}]` : whole;
    })
    .replace(sourceAttribute, (whole, start: string, ...names: string[]) => {
      const address = find(names[0] ?? names[1] ?? names[2]!);
      return address ? `${start}"${address}"` : whole;
    });
}

function withFilesFrom(css: string, base: string): string {
  return css.replace(styleFile, (whole, name: string) => {
    const address = addressOf(name, base);
    return address ? `url("${address}")` : whole;
  });
}

function addressOf(source: string, base: string): string | undefined {
  const name = decodeEntities(source).trim();
  if (!base || !name || /^(https?|data|file):|\{\{/i.test(name)) return undefined;
  // Many cards have percent-encoded names.
  const plain = decodePercent(name.replace(/\?.*/s, "")).normalize("NFC");
  const path = plain.split("/").map(encodeURIComponent).join("/");
  return `${base.replace(/\/*$/, "/")}${path}`;
}
