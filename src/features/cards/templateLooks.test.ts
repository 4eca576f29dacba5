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

it("replaces one look by another, and restores the template", async () => {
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
  // The stored original stays, even if the template now has the text of the first look.
  await set(applyLook, { notetype, template: { ...template, qfmt: look.qfmt }, ...look, css: "" });
  expect(await present()).toEqual({ ...look, css: "", usesWebView: true });
  const rows = await database.runSelect("SELECT orig_qfmt FROM template_beautify_configs");
  expect(rows).toEqual([{ orig_qfmt: template.qfmt }]);
  await set(removeLook, place);
  expect(await present()).toBeUndefined();
  // The look has cost gems, so it can be applied again.
  expect(get(designProvider(place))?.look).toMatchObject({ ...look, css: "" });
});
