import { expect, type Page, test } from "@playwright/test";
import { fillCollection, readNumbers, type Statements } from "./fillCollection";
import { skipWelcome } from "./skipWelcome";
import { standing } from "./standing";
import { tapTwice } from "./tapTwice";

const words = "aller venir savoir pouvoir vouloir devoir faire dire voir prendre mettre lire".split(" ");

/** Sixty cards: words with a number. The last one is the newest. */
const fill: Statements = [
  ["INSERT INTO decks (id, name, mtime_secs, usn, common, kind) VALUES (5, 'French', 0, -1, x'', x'')"],
  [
    "INSERT INTO decks (id, name, mtime_secs, usn, common, kind) VALUES (6, 'French::Verbs', 0, -1, x'', x'')",
  ],
  ...Array.from({ length: 60 }, (_, index): [string, unknown[]][] => [
    [
      `INSERT INTO notes (id, guid, mid, mod, usn, tags, flds, sfld, csum, flags, data)
        VALUES (?1, 'note' || ?1, 1600000000000, ?1, -1, ' old ', ?2, ?2, 0, 0, '')`,
      [index + 1, `${words[index % words.length]} ${index + 1}\u001fmeaning ${index + 1}`],
    ],
    [
      `INSERT INTO cards (id, nid, did, ord, mod, usn, type, queue, due, ivl, factor, reps, lapses, left, odue, odid, flags, data)
        VALUES (?1, ?1, ?2, 0, 0, -1, 0, 0, ?1, 0, 2500, 0, 0, 0, 0, 0, 0, '')`,
      [index + 1, 5 + (index % 2)],
    ],
  ]).flat(),
];

test.beforeEach(async ({ context, baseURL }) => {
  await skipWelcome(context);
  await fillCollection(context, baseURL!, fill);
});

async function openDeck(page: Page) {
  await page.goto("/");
  await page.getByRole("button", { name: "Library" }).click();
  // The previous tab stays for a frame, and shows the same name.
  await expect(page.getByRole("radio", { name: "Cards" })).toBeVisible();
  await page.getByText("French", { exact: true }).filter({ visible: true }).click();
  // The page opens at its top.
  await expect(page.getByText("Total Cards")).toBeInViewport();
}

const card = (page: Page, text: string) => page.getByRole("button", { name: text, exact: true });
const longPress = (page: Page, text: string) => card(page, text).click({ button: "right" });

test("cards can be searched, paged through and annotated, and an unsaved note is not lost", async ({
  page,
}) => {
  await openDeck(page);
  await page.getByRole("button", { name: "Search" }).click();
  await page.getByPlaceholder("Search cards...").fill("lire");
  await page.getByRole("button", { name: "Clear the search" }).tap();
  // The keyboard has stayed open.
  await page.keyboard.type("ALLER");
  await expect(card(page, "lire 60")).toBeHidden();
  await card(page, "aller 49").click();
  await page.getByRole("button", { name: "Next card" }).click();
  await expect(page.getByRole("definition").filter({ hasText: "aller 37" })).toBeVisible();

  await page.getByRole("button", { name: "Add Note" }).click();
  await page.getByRole("textbox", { name: "Edit Note" }).fill("like an alley");
  await page.goBack();
  await expect(page.getByText("Not saved yet")).toBeVisible();

  await openDeck(page);
  await page.getByRole("button", { name: "Search" }).click();
  const search = page.getByPlaceholder("Search cards...");
  await search.fill("aller 37");
  // The search key also closes a keyboard that still composes the last word.
  await search.dispatchEvent("keydown", { key: "Enter", keyCode: 13, isComposing: true });
  await expect(search).not.toBeFocused();
  await card(page, "aller 37").click();
  await page.getByRole("button", { name: "Add Note" }).click();
  await expect(page.getByRole("textbox", { name: "Edit Note" })).toHaveValue("like an alley");
  await page.getByRole("button", { name: "Save" }).click();
  await expect(page.getByText("Not saved yet")).toBeHidden();
  await expect(page.getByText("like an alley")).toBeVisible();

  await page.getByRole("button", { name: "Delete" }).click();
  await page.getByRole("dialog").getByRole("button", { name: "Delete" }).click();
  await expect(page.getByText("No matching cards")).toBeVisible();
});

test("a search shows its first result, however far the list was scrolled", async ({ page }) => {
  await page.goto("/");
  await page.getByRole("button", { name: "Library" }).click();
  await page.getByRole("radio", { name: "Cards" }).click();
  await card(page, "mettre 59").evaluate((row) => row.scrollIntoView());
  await expect(card(page, "lire 60")).not.toBeInViewport();
  await page.getByRole("button", { name: "Search" }).click();
  await page.getByPlaceholder("Search cards...").fill("meaning");
  await expect(card(page, "lire 60")).toBeInViewport({ ratio: 1 });
  // The first result has not been on screen yet.
  for (const text of ["dire 56", "savoir 51", "lire 48"])
    await card(page, text).evaluate((row) => row.scrollIntoView());
  await page.getByPlaceholder("Search cards...").fill("meaning 2");
  await expect(card(page, "vouloir 29")).toBeInViewport({ ratio: 1 });
});

test("a long press on a card starts a selection, on every phone", async ({ page, context }) => {
  await openDeck(page);
  const { centre } = await standing(card(page, "lire 60"));
  const browser = await context.newCDPSession(page);
  const touchPoints = [centre];
  await browser.send("Input.dispatchTouchEvent", { type: "touchStart", touchPoints });
  await expect(page.getByRole("heading", { name: "Selected 1" })).toBeVisible();
  await browser.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [] });
  await card(page, "dire 56").tap();
  await expect(page.getByRole("heading", { name: "Selected 2" })).toBeVisible();
});

test("a tap right after a long press does not press the button that has appeared under the finger", async ({
  page,
  context,
}) => {
  await page.goto("/");
  await page.getByRole("button", { name: "Library" }).click();
  await page.getByRole("radio", { name: "Cards" }).click();
  await page.getByRole("button", { name: "Select multiple" }).press("Enter");
  const { y, centre } = await standing(page.getByRole("button", { name: "Delete" }));
  await page.goBack();
  const finger = { x: centre.x, y: y + 4 };
  await card(page, "faire 55").evaluate((row, { y }) => {
    const { top, height } = row.getBoundingClientRect();
    row.closest(".overflow-y-auto")!.scrollBy(0, top + height / 2 - y);
  }, finger);
  const browser = await context.newCDPSession(page);
  const touch = (type: "touchStart" | "touchEnd", ...touchPoints: { x: number; y: number }[]) =>
    browser.send("Input.dispatchTouchEvent", { type, touchPoints });
  await touch("touchStart", finger);
  await expect(page.getByRole("heading", { name: "Selected 1" })).toBeVisible();
  await touch("touchEnd");
  await page.touchscreen.tap(finger.x, finger.y);
  // The dialog would be in front of it.
  await card(page, "voir 57").tap();
  await expect(page.getByRole("heading", { name: "Selected 2" })).toBeVisible();
});

test("a tap on a blank in a list reveals it, and during a selection selects the card", async ({
  page,
  context,
  baseURL,
}) => {
  await fillCollection(context, baseURL!, [
    ["UPDATE notes SET mid = 1600000000002, flds = 'One capital is {{c1::Canberra}}\u001f' WHERE id = 60"],
  ]);
  await openDeck(page);
  const blank = page.locator(":is(.card-blank, .card-cloze):visible");
  const tapBlank = async () => {
    const { centre } = await standing(blank);
    await page.touchscreen.tap(centre.x, centre.y);
  };
  const answer = page.getByText("Canberra", { exact: true });
  await tapBlank();
  await expect(answer).toBeVisible();
  await tapBlank();
  await expect(answer).toBeHidden();
  await page.getByText("One capital is").tap({ force: true, position: { x: 2, y: 2 } });
  await expect(page.getByRole("heading", { name: "Card Detail" })).toBeVisible();
  await page.goBack();
  await page.getByRole("button", { name: "Select multiple" }).press("Enter");
  await tapBlank();
  await expect(page.getByRole("heading", { name: "Selected 1" })).toBeVisible();
});

test('a double tap on "Select All" does not deselect them again', async ({ page }) => {
  await openDeck(page);
  await longPress(page, "lire 60");
  const { centre } = await standing(page.getByRole("button", { name: "Select All" }));
  await tapTwice(page, centre, () =>
    expect(page.getByRole("button", { name: "Deselect All" })).toBeVisible(),
  );
  // Without selected cards, the button would be disabled.
  await page.getByRole("button", { name: "Delete" }).tap();
  await expect(page.getByRole("dialog")).toBeVisible();
});

test("several cards can be selected by keyboard, without a long press", async ({ page }) => {
  await openDeck(page);
  await page.getByRole("button", { name: "Select multiple" }).press("Enter");
  await expect(page.getByRole("heading", { name: "Selected 0" })).toBeFocused();
  for (const each of ["lire 60", "dire 56"]) await card(page, each).press("Enter");
  await expect(page.getByRole("heading", { name: "Selected 2" })).toBeVisible();
});

test("a key that is held down on a button does nothing to what the button has opened", async ({ page }) => {
  await openDeck(page);
  await page.getByRole("button", { name: "Search", exact: true }).focus();
  await page.keyboard.down("Enter");
  await expect(page.getByRole("searchbox")).toBeFocused();
  // Without a release, this is a repetition. On a phone, Enter also closes the keyboard.
  await page.keyboard.down("Enter");
  await page.keyboard.up("Enter");
  await expect(page.getByRole("searchbox")).toBeFocused();
});

test("after a card was deleted, keyboard users go on with the next one", async ({ page }) => {
  await openDeck(page);
  await card(page, "dire 56").press("Enter");
  await page.getByRole("button", { name: "Delete", exact: true }).press("Enter");
  await page.getByRole("dialog").getByRole("button", { name: "Delete" }).press("Enter");
  await expect(card(page, "dire 56")).toBeHidden();
  await expect(card(page, "faire 55")).toBeFocused();
});

test("selected cards can be moved, tagged, mastered and deleted", async ({ page, context, baseURL }) => {
  await openDeck(page);
  await page.getByRole("button", { name: "Show the sub-decks" }).click();
  await longPress(page, "lire 60");
  await card(page, "dire 56").click();
  await expect(page.getByRole("heading", { name: "Selected 2" })).toBeVisible();
  for (const picked of ["lire 60", "dire 56"])
    await expect(card(page, picked)).toHaveAttribute("aria-pressed", "true");
  await page.getByRole("button", { name: "Mastered" }).click();
  await expect(page.getByRole("heading", { name: "French" })).toBeVisible();
  await expect(card(page, "dire 56").locator("..")).toContainText("Review");
  await expect(card(page, "prendre 58").locator("..")).toContainText("New");
  await page.getByRole("button", { name: "Show the cards" }).click();

  await longPress(page, "lire 60");
  await page.getByRole("button", { name: "Add Tags" }).click();
  await page.getByPlaceholder("Enter tag name").fill("new");
  await page.getByRole("button", { name: "Confirm" }).click();
  await expect(page.getByText("#new")).toBeVisible();

  await longPress(page, "lire 60");
  await page.getByRole("button", { name: "Move" }).click();
  await page.getByRole("dialog").getByRole("button", { name: "Default", exact: true }).click();
  await expect(card(page, "lire 60")).toBeHidden();

  await longPress(page, "prendre 58");
  await page.getByRole("button", { name: "Delete" }).click();
  await page.getByRole("dialog").getByRole("button", { name: "Delete" }).click();
  await expect(card(page, "prendre 58")).toBeHidden();
  // The back button ends a selection before it leaves the page.
  await longPress(page, "voir 57");
  await page.goBack();
  await expect(page.getByRole("heading", { name: "French" })).toBeVisible();
  await page.close();

  const counts = await readNumbers(
    context,
    baseURL!,
    `SELECT (SELECT count(*) FROM cards), (SELECT count(*) FROM cards WHERE queue = 2),
       (SELECT count(*) FROM notes WHERE tags = ' old new '), (SELECT id FROM cards WHERE did = 1)`,
  );
  expect(counts).toEqual([59, 2, 1, 60]);
});

test("the search for notes is kept, and a note's template can be unlinked and linked again", async ({
  page,
}) => {
  await page.goto("/");
  await page.getByRole("button", { name: "Me", exact: true }).click();
  await page.getByRole("button", { name: "Notes 60" }).click();
  await page.getByRole("button", { name: "Search notes" }).click();
  const search = page.getByPlaceholder("Search note content...");
  await search.fill("aller 37");
  await expect(page.getByText("1 note in total")).toBeVisible();
  await page.goBack();
  await expect(search).toBeHidden();
  await page.getByRole("button", { name: "Notes 60" }).click();
  await expect(search).toHaveValue("aller 37");

  await page.getByRole("button", { name: "aller 37" }).click();
  await page.getByRole("button", { name: /^Note type/ }).click();
  await page.getByRole("button", { name: "60 notes" }).click();
  await expect(page.getByText("60 notes in total")).toBeVisible();
  for (const title of ["Note Type Details", "Note Details", "Note Management"]) {
    await page.goBack();
    await expect(page.getByRole("heading", { name: title })).toBeVisible();
  }
  await expect(page.getByText("1 note in total")).toBeVisible();

  await page.getByRole("button", { name: "aller 37" }).click();
  await page.getByRole("radio", { name: "Card Template" }).click();
  await page.getByRole("button", { name: "Unlink" }).click();
  await page.getByRole("dialog").getByRole("button", { name: "Unlink" }).click();
  await expect(page.getByRole("definition").first()).toHaveText("0");
  await page.getByRole("button", { name: "Link to Deck" }).click();
  await page.getByRole("dialog").getByRole("button", { name: "Default", exact: true }).click();
  await expect(page.getByText('its card is in "Default"')).toBeVisible();
  await expect(page.getByText("Deck: Default")).toBeVisible();
});
