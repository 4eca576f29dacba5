import type { ReactElement } from "react";
import { expect, it } from "vitest";
import { appDatabaseProvider } from "../../../core/db/appDatabaseProvider";
import type { NotetypeId } from "../../../core/db/ids";
import { ankiNotetype, cardTemplate, noteField } from "../../../core/db/notetypes/AnkiNotetype";
import { AnkiNotetypeRepository } from "../../../core/db/notetypes/AnkiNotetypeRepository";
import { openTestCollection } from "../../../core/db/setup/openTestCollection";
import type { ApiClient } from "../../../core/net/ApiClient";
import { apiClientProvider } from "../../../core/net/apiClientProvider";
import { createContainer } from "../../../core/state/createContainer";
import type { Text } from "../../../core/text/Text";
import type { Navigator } from "../../../core/ui/navigator/Navigator";
import { navigatorProvider } from "../../../core/ui/navigator/navigatorProvider";
import { chooseScene } from "./chooseScene";

it("offers the learner's own note types, even if nothing has loaded them yet", async () => {
  const database = await openTestCollection();
  const verbs = ankiNotetype({
    id: 7 as NotetypeId,
    name: "Verbs",
    flds: [noteField({ name: "Verb", ord: 0 })],
    tmpls: [cardTemplate({ name: "Card 1", ord: 0, qfmt: "{{Verb}}", afmt: "" })],
  });
  await database.runInDatabaseTransaction((transaction) =>
    AnkiNotetypeRepository.addNotetype(transaction, verbs, { now: 1 }),
  );
  const titles: string[] = [];
  const showSheet = async (render: () => ReactElement<{ options: readonly { title: Text }[] }>) => {
    titles.push(...render().props.options.map(({ title }) => title.en));
  };
  const { set } = createContainer([
    appDatabaseProvider.provide(database),
    apiClientProvider.provide({ call: async () => ({ list: [] }) } as unknown as ApiClient),
    navigatorProvider.provide({ showSheet } as unknown as Navigator),
  ]);
  await set(chooseScene);
  expect(titles).toEqual(["My type: Verbs"]);
});
