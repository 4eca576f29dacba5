import { appDatabaseProvider, collectionChangeCounter } from "../../core/db/appDatabaseProvider";
import { collectionWrite } from "../../core/db/collectionWrite";
import type { CollectionReader, DatabaseTransaction } from "../../core/db/engine/AppDatabase";
import { inSeconds } from "../../core/db/engine/inSeconds";
import type { NotetypeId } from "../../core/db/ids";
import type { AnkiNotetype, AnkiTemplate } from "../../core/db/notetypes/AnkiNotetype";
import type { TemplatePlace } from "../../core/db/notetypes/AnkiNotetypeRepository";
import { atom } from "../../core/state/atom";
import { loaded } from "../../core/state/loaded";
import { designProvider } from "./designProvider";

/** Replaces a template wherever its cards are shown. The template itself stays unchanged. */
export interface TemplateLook {
  readonly qfmt: string;
  readonly afmt: string;
  /** If it is empty, cards use the style sheet of the note type. */
  readonly css: string;
  readonly usesWebView: boolean;
}

export type Looks = ReadonlyMap<string, TemplateLook>;

const keyOf = ({ notetypeId, ord }: TemplatePlace) => `${notetypeId}_${ord}`;

export const lookOf = (looks: Looks, place: TemplatePlace) => looks.get(keyOf(place));

/** Reads all active looks. There are only a few. */
export async function readLooks(reader: CollectionReader): Promise<Looks> {
  const rows = await reader.runSelect<
    Omit<TemplateLook, "usesWebView"> & { ntid: NotetypeId; ord: number; render_engine: string }
  >("SELECT ntid, ord, qfmt, afmt, css, render_engine FROM template_beautify_configs WHERE is_enabled");
  return new Map(
    rows.map(({ ntid, ord, render_engine, ...look }) => [
      keyOf({ notetypeId: ntid, ord }),
      { ...look, usesWebView: render_engine === "webview" },
    ]),
  );
}

export const looksProvider = loaded((get) => {
  get(collectionChangeCounter);
  return readLooks(get(appDatabaseProvider));
});

interface NewLook extends Pick<TemplateLook, "qfmt" | "afmt" | "css"> {
  readonly notetype: AnkiNotetype;
  readonly template: AnkiTemplate;
  readonly now: number;
}

/** Saves a look. The original template is stored with the first look, and not overwritten by later ones. */
export const applyLook = collectionWrite(
  (transaction: DatabaseTransaction, { notetype, template, qfmt, afmt, css, now }: NewLook) =>
    transaction.runStatement(
      `INSERT INTO template_beautify_configs
         (ntid, ord, template_id, qfmt, afmt, css, orig_qfmt, orig_afmt, orig_css, created_at, updated_at)
       VALUES (?1, ?2, ?3, ?4, ?5, ?6, ?7, ?8, ?9, ?10, ?10)
       ON CONFLICT (ntid, ord) DO UPDATE SET is_enabled = 1, qfmt = excluded.qfmt, afmt = excluded.afmt,
         css = excluded.css, render_engine = excluded.render_engine, updated_at = excluded.updated_at`,
      [
        notetype.id,
        template.ord,
        template.id ?? null,
        qfmt,
        afmt,
        css,
        template.qfmt,
        template.afmt,
        notetype.css,
        inSeconds(now),
      ],
    ),
);

const deleteLook = collectionWrite(
  (transaction: DatabaseTransaction, { notetypeId, ord }: TemplatePlace & { now: number }) =>
    transaction.runStatement("DELETE FROM template_beautify_configs WHERE ntid = ? AND ord = ?", [
      notetypeId,
      ord,
    ]),
);

/**
 * Removes a look, so that cards use their own template again. The look has cost gems, so it can be applied
 * again later, unless a newer one is waiting.
 */
export const removeLook = atom(null, async (get, set, place: TemplatePlace) => {
  const look = lookOf(await readLooks(get(appDatabaseProvider)), place);
  const outcome = await set(deleteLook, place);
  const design = designProvider(place);
  if (outcome.ok && look && !get(design)) set(design, { look, explanation: "" });
  return outcome;
});
