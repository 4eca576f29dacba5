import type * as v from "valibot";
import { ankiCard } from "../../core/db/AnkiCard";
import { ankiNote, fieldSeparator } from "../../core/db/AnkiNote";
import type { CardId, DeckId, NoteId } from "../../core/db/ids";
import { type AnkiNotetype, ankiNotetypeJson } from "../../core/db/notetypes/AnkiNotetype";
import { buildStockNotetypes } from "../../core/db/setup/buildStockNotetypes";
import { type deckContent, type MarketDeckId, marketDeckCards } from "../../core/net/contract/market";
import { resolveServerUrl } from "../../core/net/serverPaths";
import { atom } from "../../core/state/atom";
import { keyed } from "../../core/state/keyed";
import { pagedList } from "../../core/state/pagedList";
import { decodeEntities } from "../../core/text/html";
import { soundName } from "../../core/text/soundName";
import { DailyCardItem } from "../cards/DailyCardItem";
import { decodePercent } from "../import/merge/renameMedia";
import { marketClient } from "./marketLists";

const pageSize = 20;

/** Some cards of a market deck, to look at and to try. They are shown like any stranger's cards. */
export const marketDeckPreview = keyed((marketDeckId: MarketDeckId) =>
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
  const notetypes = new Map(content.notetypes.map((notetype) => [notetype.id, readNotetype(notetype, base)]));
  const stock = buildStockNotetypes();
  return content.items.map((item, index) => {
    const id = -(start + index + 1);
    const texts = item.flds ?? (item.flds_raw ? item.flds_raw.split(fieldSeparator) : []);
    const notetype =
      notetypes.get(item.notetype_id) ?? stock.find((known) => known.id === item.notetype_id) ?? stock[0]!;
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

function readNotetype({ fields, templates, ...notetype }: PreviewNotetype, base: string): AnkiNotetype {
  const inOrder = <Part extends { ord: number }>(parts: readonly Part[]) =>
    [...parts].sort((a, b) => a.ord - b.ord);
  return ankiNotetypeJson.read({
    ...{ ...notetype, mtimeSecs: 0, usn: -1, sortf: 0 },
    flds: inOrder(fields),
    tmpls: inOrder(templates).map((template) => ({
      ...template,
      qfmt: withMediaFrom(template.qfmt, base),
      afmt: withMediaFrom(template.afmt, base),
    })),
  });
}

const soundTag = String.raw`(\[sound:)(${soundName})(?=\])`;
/** By hand, since a template is no whole HTML. */
const sourceAttribute = String.raw`(<[a-z](?:[^<>"']|"[^"]*"|'[^']*')*?\ssrc\s*=\s*)(?:"([^"]*)"|'([^']*)'|([^\s"'>]+))`;
const namedMedia = new RegExp(`${soundTag}|${sourceAttribute}`, "gi");

/** Media of a preview lie on the server: each name becomes its address there. */
function withMediaFrom(text: string, base: string): string {
  if (!base) return text;
  return text.replace(namedMedia, (whole, soundStart, sound, start, ...quoted) => {
    const name = decodeEntities(sound ?? quoted[0] ?? quoted[1] ?? quoted[2]).trim();
    // A field may hold the name.
    if (!name || /^(https?|data|file):|\{\{/i.test(name)) return whole;
    // Many cards write it as addresses have it.
    const plain = decodePercent(name.replace(/\?.*/s, "")).normalize("NFC");
    const path = plain.split("/").map(encodeURIComponent).join("/");
    const address = `${base.replace(/\/*$/, "/")}${path}`;
    return soundStart ? soundStart + address : `${start}"${address}"`;
  });
}
