import { type BrowserContext, expect, type Page, test } from "@playwright/test";
import { fillCollection, readNumbers } from "./fillCollection";

test.beforeEach(({ context }) =>
  context.addInitScript(() => localStorage.setItem("preference.has_completed_card_onboarding", "true")),
);

async function openNotetypes(context: BrowserContext): Promise<Page> {
  const page = await context.newPage();
  await page.goto("/");
  await page.getByRole("button", { name: "Me", exact: true }).click();
  await page.getByRole("button", { name: "Note Types" }).click();
  return page;
}

async function openVerbs(context: BrowserContext): Promise<Page> {
  const page = await openNotetypes(context);
  await page.getByRole("button", { name: /^Verbs/ }).click();
  return page;
}

const tap = (page: Page, name: string) => page.getByRole("button", { name, exact: true }).click();

/** Held until it lifts, then moved and let go. */
async function dragByLongPress(page: Page, name: string, distance: number) {
  const handle = page.getByRole("button", { name: `Move ${name}` });
  const item = page.getByRole("listitem").filter({ has: handle });
  await item.scrollIntoViewIfNeeded();
  const { x, y, width, height } = (await item.boundingBox())!;
  const finger = { x: x + width / 2, y: y + height / 2 };
  const browser = await page.context().newCDPSession(page);
  const send = (type: string, moved?: number) =>
    browser.send("Input.dispatchTouchEvent", {
      type: type as "touchStart",
      touchPoints: moved === undefined ? [] : [{ ...finger, y: finger.y + moved }],
    });
  await send("touchStart", 0);
  await page.waitForTimeout(600);
  for (let step = 1; step <= 8; step += 1) await send("touchMove", (distance * step) / 8);
  await send("touchEnd");
}

/** Answers the cards of the deck; each shows one text on its front and another one on its back. */
async function study(context: BrowserContext, cards: readonly [front: string, back: string][]) {
  const page = await context.newPage();
  await page.goto("/");
  await page.getByText("French").first().click();
  const side = page.locator('[aria-hidden="false"]');
  for (const [index, [front, back]] of cards.entries()) {
    await expect(page.getByText(`${index + 1} / ${cards.length}`)).toBeVisible();
    await expect(side.getByText(front, { exact: true }).first()).toBeVisible();
    await page.keyboard.press("Space");
    await expect(side.getByText(back, { exact: true }).first()).toBeVisible();
    await page.keyboard.press("4");
  }
  await expect(page.getByText("Awesome!")).toBeVisible();
  await page.close();
}

test("whoever arranges fields and cards keeps every text and every schedule", async ({
  context,
  baseURL,
}) => {
  test.slow();
  const isStored = (condition: string) => readNumbers(context, baseURL!, `SELECT ${condition}`);
  const noteIs = (...texts: string[]) =>
    `(SELECT flds = '${texts.join("' || char(31) || '")}' FROM notes) AS flds`;

  // A type with four fields.
  let page = await openNotetypes(context);
  await tap(page, "New Note Type");
  await page.getByLabel("Note Type Name").fill("Verbs");
  await tap(page, "Add New Field");
  await tap(page, "Add New Field");
  for (const [index, name] of ["Verb", "Meaning", "Example", "Tip"].entries())
    await page.getByLabel("Field Name").nth(index).fill(name);
  await tap(page, "Save");
  await expect(page.getByText("Created successfully")).toBeVisible();
  await page.close();

  // A note of it, with the card of its one template.
  await fillCollection(context, baseURL!, [
    ["INSERT INTO decks (id, name, mtime_secs, usn, common, kind) VALUES (5, 'French', 0, -1, x'', x'')"],
    [
      `INSERT INTO notes (id, guid, mid, mod, usn, tags, flds, sfld, csum, flags, data)
       SELECT 1, 'aller', id, 0, -1, '', ?, 'aller', 0, 0, '' FROM notetypes WHERE name = 'Verbs'`,
      [["aller", "to go", "je vais", "irregular"].join("\u001f")],
    ],
    [
      `INSERT INTO cards (id, nid, did, ord, mod, usn, type, queue, due, ivl, factor, reps, lapses, left, odue, odid, flags, data)
       VALUES (1, 1, 5, 0, 0, -1, 0, 0, 0, 0, 2500, 0, 0, 0, 0, 0, 0, '')`,
    ],
  ]);

  // A second template, for the other direction.
  page = await openVerbs(context);
  await page.getByRole("radio", { name: "Card Template" }).click();
  await tap(page, "New template");
  await page.getByLabel("Template name").fill("Say it in French");
  await tap(page, "Save");
  await expect(page.getByText("The front shows nothing yet").first()).toBeVisible();
  await tap(page, "Meaning");
  await tap(page, "Confirm");
  await expect(page.getByText("to go").first()).toBeVisible();
  await page.getByRole("radio", { name: "Back (answer)" }).click();
  await tap(page, "Verb");
  await tap(page, "Confirm");
  await tap(page, "Save");
  await tap(page, "Make 1 card");
  await expect(page.getByText("1 card made")).toBeVisible();
  await page.close();
  expect(await isStored("count(*), sum(ord) FROM cards")).toEqual([2, 1]);

  await study(context, [
    ["aller", "to go"],
    ["to go", "aller"],
  ]);
  const schedules = await isStored("due, ivl, reps FROM cards ORDER BY ord");

  // Two fields change places, and one gets another name.
  page = await openVerbs(context);
  await dragByLongPress(page, "Meaning", 70);
  await expect(page.getByText("Field layout updated")).toBeVisible();
  await page.getByRole("button", { name: "Move Tip" }).press("ArrowUp");
  await expect(page.getByText("Tip: 3 of 4")).toBeAttached();
  await tap(page, "Edit Type");
  await page.getByLabel("Field Name").last().fill("In English");
  await tap(page, "Save");
  await expect(page.getByText("Saved successfully")).toBeVisible();
  await page.getByRole("radio", { name: "Card Template" }).click();
  await expect(page.getByText("aller", { exact: true }).first()).toBeVisible();
  await page.close();
  expect(await isStored(noteIs("aller", "je vais", "irregular", "to go"))).toEqual([1]);
  expect(await isStored("due, ivl, reps FROM cards ORDER BY ord")).toEqual(schedules);

  // The first template goes, and with it only its own card.
  page = await openVerbs(context);
  await page.getByRole("radio", { name: "Card Template" }).click();
  await tap(page, "Delete");
  await expect(page.getByText("delete its 1 card")).toBeVisible();
  await page.getByRole("dialog").getByRole("button", { name: "Delete" }).click();
  await expect(page.getByText("Template deleted")).toBeVisible();
  await page.close();
  expect(await isStored("ord, due, ivl, reps FROM cards")).toEqual([0, ...schedules.slice(3)]);

  await fillCollection(context, baseURL!, [["UPDATE cards SET due = 1"]]);
  await study(context, [["to go", "aller"]]);
});
