import { expect, it } from "vitest";
import { appDatabaseProvider } from "../../core/db/appDatabaseProvider";
import type { NotetypeId } from "../../core/db/ids";
import { StockKind } from "../../core/db/notetypes/AnkiNotetype";
import { AnkiNotetypeRepository } from "../../core/db/notetypes/AnkiNotetypeRepository";
import { stockNotetypeForKind } from "../../core/db/setup/buildStockNotetypes";
import { openTestCollection } from "../../core/db/setup/openTestCollection";
import { createContainer } from "../../core/state/createContainer";
import { preferenceStoreProvider } from "../../core/state/services";
import type { Navigator } from "../../core/ui/navigator/Navigator";
import { navigatorProvider } from "../../core/ui/navigator/navigatorProvider";
import { memoryPreferenceStore } from "../../platform/PreferenceStore";
import { applyLook, lookOf, readLooks } from "../cards/templateLooks";
import { saveTemplate } from "./templateActions";

const look = { qfmt: "<i>{{Front}}</i>", afmt: "{{Back}}", css: "" };

it.each([
  { takesOff: false, question: "{{Front}}!", seen: look.qfmt },
  { takesOff: true, question: "{{Front}}!", seen: undefined },
  { takesOff: undefined, question: "{{Front}}", seen: look.qfmt },
])("saves an edit to the template, not to its AI look: $takesOff", async ({ takesOff, question, seen }) => {
  const database = await openTestCollection();
  const { set } = createContainer([
    appDatabaseProvider.provide(database),
    preferenceStoreProvider.provide(memoryPreferenceStore()),
    navigatorProvider.provide({ ask: async () => takesOff } as unknown as Navigator),
  ]);
  const stock = stockNotetypeForKind(StockKind.basic);
  const own = {
    ...stock,
    id: 7 as NotetypeId,
    name: "Own",
    tmpls: [{ ...stock.tmpls[0]!, preventDeletion: false }],
  };
  const notetype = await database.runInDatabaseTransaction((transaction) =>
    AnkiNotetypeRepository.addNotetype(transaction, own, { now: 1 }),
  );
  const [template] = notetype.tmpls;
  const place = { notetypeId: notetype.id, ord: 0 };
  await set(applyLook, { notetype, template: template!, ...look });

  await set(saveTemplate, { ...template!, ...place, qfmt: "{{Front}}!" });
  const saved = await AnkiNotetypeRepository.getNotetypeById(database, notetype.id);
  expect(saved?.tmpls[0]?.qfmt).toBe(question);
  expect(lookOf(await readLooks(database), place)?.qfmt).toBe(seen);
});
