import { expect, it } from "vitest";
import { appDatabaseProvider } from "../../core/db/appDatabaseProvider";
import { StockKind } from "../../core/db/notetypes/AnkiNotetype";
import { stockNotetypeForKind } from "../../core/db/setup/buildStockNotetypes";
import { openTestCollection } from "../../core/db/setup/openTestCollection";
import { createContainer } from "../../core/state/createContainer";
import { preferenceStoreProvider } from "../../core/state/services";
import { memoryPreferenceStore } from "../../platform/PreferenceStore";
import { designProvider } from "./designProvider";
import { applyLook, lookOf, readLooks, removeLook } from "./templateLooks";

it("puts one look after the other over a template, and gives the template back", async () => {
  const database = await openTestCollection();
  const { get, set } = createContainer([
    appDatabaseProvider.provide(database),
    preferenceStoreProvider.provide(memoryPreferenceStore()),
  ]);
  const notetype = stockNotetypeForKind(StockKind.basic);
  const template = notetype.tmpls[0]!;
  const place = { notetypeId: notetype.id, ord: template.ord };
  const present = async () => lookOf(await readLooks(database), place);
  const look = { qfmt: "<i>{{Front}}</i>", afmt: "{{Back}}", css: "i { color: red }" };

  await set(applyLook, { notetype, template, ...look });
  // Whoever saves what the cards show makes it no original.
  await set(applyLook, { notetype, template: { ...template, qfmt: look.qfmt }, ...look, css: "" });
  expect(await present()).toEqual({ ...look, css: "", usesWebView: true });
  const rows = await database.runSelect("SELECT orig_qfmt FROM template_beautify_configs");
  expect(rows).toEqual([{ orig_qfmt: template.qfmt }]);
  await set(removeLook, place);
  expect(await present()).toBeUndefined();
  // It was paid for, and can be put back.
  expect(get(designProvider(place))?.look).toMatchObject({ ...look, css: "" });
});
