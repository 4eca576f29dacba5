import { expect, it } from "vitest";
import type { NotetypeId } from "../../core/db/ids";
import { ankiNotetype, cardTemplate, StockKind } from "../../core/db/notetypes/AnkiNotetype";
import { notetypeDisplayName, templateDisplayName } from "./notetypeDisplayName";

it.each<[name: string, shown: string]>([
  ["GRE 核心词汇基础问答", "GRE 核心词汇 Q&A"],
  ["基础问答 (卡片 2)", "Q&A (2)"],
  ["My words", "My words"],
])("translates the imported name %s", (name, shown) => {
  const template = cardTemplate({ name, ord: 0, qfmt: "", afmt: "", originalStockKind: StockKind.basic });
  const notetype = ankiNotetype({
    id: 1 as NotetypeId,
    name,
    originalStockKind: StockKind.basic,
    flds: [],
    tmpls: [template],
  });
  for (const text of [notetypeDisplayName(notetype), templateDisplayName(notetype, template)])
    expect(text).toEqual({ zh: name, en: shown });
});
