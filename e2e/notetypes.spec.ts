import { type BrowserContext, expect, type Page, test } from "@playwright/test";
import { fillCollection, readNumbers } from "./fillCollection";
import { skipWelcome } from "./skipWelcome";
import { slide } from "./slide";
import { slowDatabase } from "./slowDatabase";
import { standing } from "./standing";

test.beforeEach(({ context }) => skipWelcome(context));

const tap = (page: Page, name: string) => page.getByRole("button", { name, exact: true }).click();

async function openNotetypes(context: BrowserContext): Promise<Page> {
  const page = await context.newPage();
  await page.goto("/");
  await tap(page, "Me");
  await page.getByRole("button", { name: "Note Types" }).click();
  return page;
}

async function openVerbs(context: BrowserContext): Promise<Page> {
  const page = await openNotetypes(context);
  await page.getByRole("button", { name: /^Verbs/ }).click();
  return page;
}

/** Drags a field after a long press. */
async function moveField(page: Page, name: string, distance: number) {
  const handle = page.getByRole("button", { name: `Move ${name}` });
  const { centre: from } = await standing(page.getByRole("listitem").filter({ has: handle }));
  await slide(page, from, { ...from, y: from.y + distance }, { restMs: 600 });
}

/** Studies all cards. Each has one text on its front, and another one on its back. */
async function study(context: BrowserContext, cards: readonly [front: string, back: string][]) {
  const page = await context.newPage();
  await page.goto("/");
  await tap(page, "Library");
  await page.getByRole("button", { name: /^Start (study|review)$/i }).click();
  const side = page.locator("[data-card-scroll]:not([inert] *)");
  for (const [index, [front, back]] of cards.entries()) {
    await expect(page.getByText(`${index + 1} / ${cards.length}`)).toBeVisible();
    await expect(side.getByText(front, { exact: true }).first()).toBeVisible();
    await page.keyboard.press("Space");
    await expect(side.getByText(back).first()).toBeVisible();
    await page.keyboard.press("4");
  }
  await expect(page.getByText("Awesome!")).toBeVisible();
  await page.close();
}

test("changing fields and templates keeps all texts and schedules", async ({ context, baseURL }) => {
  test.slow();
  const stored = (columns: string) => readNumbers(context, baseURL!, `SELECT ${columns}`);

  // A type with four fields, a note of it, and a second template for the other direction.
  let page = await openNotetypes(context);
  await tap(page, "New Note Type");
  await page.getByLabel("Note Type Name").fill("Verbs");
  await tap(page, "Add New Field");
  await tap(page, "Add New Field");
  for (const [index, name] of ["Verb", "Meaning", "Example", "Tip"].entries())
    await page.getByLabel("Field Name").nth(index).fill(name);
  await tap(page, "Save");
  await expect(page.getByRole("button", { name: /^Verbs/ })).toBeInViewport();
  await page.getByRole("button", { name: /^Verbs/ }).click();
  await page.getByRole("radio", { name: "Related Notes" }).click();
  await tap(page, "Add Note");
  for (const [name, text] of [
    ["Verb", "aller"],
    ["Meaning", "to go"],
    ["Example", "je vais"],
    ["Tip", "irregular"],
  ] as const) {
    await page.getByRole("textbox", { name, exact: true }).click();
    await page.keyboard.type(text);
  }
  await tap(page, "Save");
  await expect(page.getByText("1 note · 1 card")).toBeVisible();

  await page.getByRole("radio", { name: "Card Template" }).click();
  await tap(page, "New Template");
  await page.getByLabel("Template Name").fill("Say it in French");
  await tap(page, "Save");
  await expect(page.getByText("The front is still empty").first()).toBeVisible();
  await tap(page, "Meaning");
  await tap(page, "Confirm");
  await expect(page.getByText("to go").first()).toBeVisible();
  await page.getByRole("radio", { name: "Back (Answer)" }).click();
  await tap(page, "Verb");
  await tap(page, "Confirm");
  await tap(page, "Save");
  await tap(page, "Make 1 card");
  await expect(page.getByText("1 card made")).toBeVisible();
  await page.close();
  expect(await stored("count(*), sum(ord) FROM cards")).toEqual([2, 1]);

  await study(context, [
    ["aller", "to go"],
    ["to go", "aller"],
  ]);
  const schedules = await stored("due, ivl, reps FROM cards ORDER BY ord");

  // Two fields swap places, and one is renamed.
  page = await openVerbs(context);
  await moveField(page, "Meaning", 70);
  await expect(page.getByText("Field layout updated")).toBeVisible();
  // Nothing else can be moved until the first change is stored.
  await expect(async () => {
    await page.getByRole("button", { name: "Move Tip" }).press("ArrowUp");
    await expect(page.getByText("Tip: 3 of 4")).toBeAttached({ timeout: 3000 });
  }).toPass();
  // The focus stays at the moved field.
  for (const [key, place] of [
    ["ArrowUp", 2],
    ["ArrowDown", 3],
  ] as const)
    await expect(async () => {
      await page.keyboard.press(key);
      await expect(page.getByText(`Tip: ${place} of 4`)).toBeAttached({ timeout: 3000 });
    }).toPass({ timeout: 30_000 });
  await tap(page, "Edit Type");
  await page.getByLabel("Field Name").last().fill("In English");
  await tap(page, "Save");
  await expect(page.getByText("Saved successfully")).toBeVisible();
  await page.close();
  const texts = ["aller", "je vais", "irregular", "to go"].join("' || char(31) || '");
  const inPlace = `cards WHERE nid = (SELECT id FROM notes WHERE flds = '${texts}')`;
  expect(await stored(`due, ivl, reps FROM ${inPlace} ORDER BY ord`)).toEqual(schedules);

  // Deleting the first template deletes only its own card.
  page = await openVerbs(context);
  await page.getByRole("radio", { name: "Card Template" }).click();
  await tap(page, "Delete");
  await expect(page.getByText("delete its 1 card")).toBeVisible();
  await page.getByRole("dialog").getByRole("button", { name: "Delete" }).click();
  await expect(page.getByText("Template deleted")).toBeVisible();
  await page.close();
  expect(await stored("ord, due, ivl, reps FROM cards")).toEqual([0, ...schedules.slice(3)]);

  await fillCollection(context, baseURL!, [["UPDATE cards SET due = 1"]]);
  await study(context, [["to go", "aller"]]);
});

test("deletions tell the learner how much they remove", async ({ context, baseURL }) => {
  test.slow();
  let page = await openNotetypes(context);
  await tap(page, "New Note Type");
  await page.getByLabel("Note Type Name").fill("Verbs");
  await page.getByLabel("Field Name").last().fill("Front");
  await tap(page, "Save");
  await expect(page.getByText('There is already a field named "Front"').first()).toBeVisible();
  await page.getByLabel("Field Name").last().fill("Back");
  await tap(page, "Save");
  await expect(page.getByText("Created successfully")).toBeVisible();
  await page.close();
  await fillCollection(context, baseURL!, [
    [
      `INSERT INTO notes (id, guid, mid, mod, usn, tags, flds, sfld, csum, flags, data)
       SELECT value, value, notetypes.id, 0, -1, '', ?, 'aller', 0, 0, ''
       FROM notetypes, json_each('[1, 2, 3]') WHERE name = 'Verbs'`,
      [["aller", "to go"].join("\u001f")],
    ],
  ]);

  page = await openVerbs(context);
  await tap(page, "Edit Type");
  await tap(page, "Remove the field Back");
  await tap(page, "Save");
  await expect(page.getByText("3 notes will lose the text of a removed field.")).toBeVisible();
  await tap(page, "Cancel");
  // Leaving the page asks as well.
  await page.goBack();
  await tap(page, "Discard");
  await expect(page.getByText("Back", { exact: true }).last()).toBeVisible();

  await tap(page, "More");
  await tap(page, "Delete Note Type");
  await expect(page.getByText("will also be removed (0 cards, 3 notes)")).toBeVisible();
  await page.getByRole("dialog").getByRole("button", { name: "Delete", exact: true }).click();
  await expect(page.getByText("Type deleted")).toBeVisible();
  await page.close();
  expect(await readNumbers(context, baseURL!, "SELECT count(*) FROM notes")).toEqual([0]);
});

test("a template is created once if the learner goes back too early and saves again", async ({ context }) => {
  const page = await openNotetypes(context);
  await tap(page, "New Note Type");
  await page.getByLabel("Note Type Name").fill("Verbs");
  await tap(page, "Save");
  await page.getByRole("button", { name: /^Verbs/ }).click();
  await page.getByRole("radio", { name: "Card Template" }).click();
  await tap(page, "New Template");
  await page.getByLabel("Template Name").fill("Reverse");
  await tap(page, "Front");
  await tap(page, "Confirm");
  await slowDatabase(page);
  await tap(page, "Save");
  await page.goBack();
  await page.getByRole("dialog").getByRole("button", { name: "Save" }).click();
  await expect(page.getByText("2 templates", { exact: true })).toBeVisible();
  await page.waitForTimeout(2000);
  await expect(page.getByText("2 templates", { exact: true })).toBeVisible();
});
