import { type BrowserContext, expect, type Page, test } from "@playwright/test";
import { fillCollection, readNumbers, type Statements } from "./fillCollection";
import { skipWelcome } from "./skipWelcome";
import { slowDatabase } from "./slowDatabase";

const unit = "\u001f";
const nouns = ["la casa", "el perro", "la mesa"];
const verbs = ["hablar", "comer", "vivir", "estar", "tener", "hacer", "poder"];

/** One deck with ten new cards. */
const fill: Statements = [
  ["INSERT INTO decks (id, name, mtime_secs, usn, common, kind) VALUES (5, 'Spanish', 0, -1, x'', x'')"],
  ...[...nouns, ...verbs].flatMap((word, index): [string, unknown[]][] => [
    [
      `INSERT INTO notes (id, guid, mid, mod, usn, tags, flds, sfld, csum, flags, data)
        VALUES (?1, 'note' || ?1, 1600000000000, 0, -1, '', ?2, ?2, 0, 0, '')`,
      [index + 1, `${word}${unit}meaning`],
    ],
    [
      `INSERT INTO cards (id, nid, did, ord, mod, usn, type, queue, due, ivl, factor, reps, lapses, left, odue, odid, flags, data)
      VALUES (?1, ?1, 5, 0, 0, -1, 0, 0, ?1, 0, 2500, 0, 0, 0, 0, 0, 0, '')`,
      [index + 1],
    ],
  ]),
];

const nothing = { all: 0, new: 0, due: 0 };

test("decks are created, filled, studied, renamed and deleted, with the right counts on every page", async ({
  context,
  baseURL,
}) => {
  test.slow();
  await skipWelcome(context);
  await fillCollection(context, baseURL!, fill);
  let page = await openLibrary(context);
  const expectCounts = async (counts: Counts) => {
    await expectOnScreens(page, counts);
    await page.close();
    await expectInCollection(context, baseURL!, counts);
    page = await openLibrary(context);
  };

  await page.getByRole("button", { name: "More for Spanish" }).click();
  await page.getByRole("button", { name: "Add Subdeck" }).click();
  await page.getByRole("button", { name: "Save Deck Settings" }).click();
  await expect(page.getByText("Enter a deck name")).toBeVisible();
  await page.getByLabel("Deck Name").fill("Verbs");
  await page.getByRole("textbox", { name: "New Cards / Day" }).fill("5");
  // Already selected, so this changes nothing.
  await page.getByRole("radio", { name: "Balanced" }).click();
  await page.getByRole("button", { name: "Save Deck Settings" }).click();
  await expectCounts({ Default: nothing, Spanish: { all: 10, new: 10, due: 0 }, "Spanish::Verbs": nothing });

  await openDeck(page, "Spanish");
  await page.getByRole("button", { name: "hablar" }).click({ button: "right" });
  for (const verb of verbs.slice(1)) await page.getByRole("button", { name: verb }).click();
  await page.getByRole("button", { name: "Move" }).click();
  await page.getByRole("dialog").getByRole("button", { name: "Verbs", exact: true }).click();
  await expect(page.getByText('moved 7 cards to "Verbs"')).toBeVisible();
  await page.goBack();
  await expectCounts({
    Default: nothing,
    Spanish: { all: 10, new: 10, due: 0, newToday: 8 },
    "Spanish::Verbs": { all: 7, new: 7, due: 0 },
  });

  await openDeck(page, "Spanish::Verbs");
  await page.getByRole("button", { name: "Start Learning" }).click();
  // Each card comes twice, and is learned then.
  for (let card = 1; card <= 10; card += 1) {
    await expect(page.getByText(`${card <= 5 ? card : card - 5} / 5`)).toBeVisible();
    await page.getByRole("button", { name: "Remembered" }).click();
  }
  await expect(page.getByText("2 more are waiting")).toBeVisible();
  await page.getByRole("button", { name: "Back to Home" }).click();
  await expect(page.getByRole("heading", { name: "Weekly Activity" })).toBeVisible();
  await page.getByRole("button", { name: "Library", exact: true }).click();
  await expectCounts({
    Default: nothing,
    Spanish: { all: 10, new: 5, due: 0, newToday: 3 },
    "Spanish::Verbs": { all: 7, new: 2, due: 0 },
  });

  await openDeck(page, "Spanish::Verbs");
  await choose(page, "Rename");
  await page.getByLabel("Enter a new name").fill("Verbos");
  await page.getByRole("dialog").getByRole("button", { name: "Rename" }).click();
  await expect(page.getByRole("heading", { name: "Verbos" })).toBeVisible();
  await page.goBack();
  await expectCounts({
    Default: nothing,
    Spanish: { all: 10, new: 5, due: 0, newToday: 3 },
    "Spanish::Verbos": { all: 7, new: 2, due: 0 },
  });

  await openDeck(page, "Spanish::Verbos");
  await choose(page, "Delete Deck");
  await page.getByText("Also delete associated notes & cards").click();
  await page.getByRole("button", { name: "Delete", exact: true }).click();
  await expectCounts({ Default: { all: 7, new: 2, due: 0 }, Spanish: { all: 3, new: 3, due: 0 } });

  await openDeck(page, "Spanish");
  await choose(page, "Rename");
  const name = page.getByLabel("Enter a new name");
  await name.fill("default");
  await page.getByRole("dialog").getByRole("button", { name: "Rename" }).click();
  await expect(page.getByText('There is already a deck named "default"')).toBeVisible();
  await expect(name).toHaveValue("default");
  await page.getByRole("button", { name: "Cancel" }).click();
  await choose(page, "Delete Deck");
  await page.getByRole("button", { name: "Delete", exact: true }).click();
  await expectCounts({ Default: { all: 7, new: 2, due: 0 } });
});

test("a card that a search hides is deselected, and not deleted with the others", async ({
  context,
  baseURL,
}) => {
  await skipWelcome(context);
  await fillCollection(context, baseURL!, fill);
  const page = await openLibrary(context);
  await openDeck(page, "Spanish");
  await page.getByRole("button", { name: "Search", exact: true }).click();
  const search = page.getByPlaceholder("Search cards");
  await search.fill("ha");
  await page.getByRole("button", { name: "hablar" }).click({ button: "right" });
  await page.getByRole("button", { name: "hacer" }).click();
  await expect(page.getByText("Selected 2")).toBeVisible();
  await search.fill("hac");
  await expect(page.getByText("Selected 1")).toBeVisible();
  await search.fill("perro");
  await page.getByRole("button", { name: "el perro" }).click();
  await page.getByRole("button", { name: "Delete" }).click();
  await expect(page.getByText("delete the selected 1 card?")).toBeVisible();
  await page.getByRole("dialog").getByRole("button", { name: "Delete" }).click();
  await expect(page.getByText("deleted 1 card")).toBeVisible();
  await page.close();
  await expectInCollection(context, baseURL!, { Default: nothing, Spanish: { all: 9, new: 9, due: 0 } });
});

test("while a search is running, no action changes the selected cards that it may hide", async ({
  context,
  baseURL,
}) => {
  await skipWelcome(context);
  const subdeck =
    "INSERT INTO decks (id, name, mtime_secs, usn, common, kind) VALUES (6, 'Spanish::Verbs', 0, -1, x'', x'')";
  await fillCollection(context, baseURL!, [...fill, [subdeck]]);
  // Searches for "hac" wait until the test calls `finishSearch`.
  await context.addInitScript(() => {
    const { postMessage } = Worker.prototype;
    const waiting: (() => void)[] = [];
    Worker.prototype.postMessage = function (message: unknown) {
      const send = () => postMessage.call(this, message);
      if (JSON.stringify(message).includes("%hac%")) waiting.push(send);
      else send();
    };
    const finishSearch = () => {
      Worker.prototype.postMessage = postMessage;
      for (const send of waiting) send();
    };
    Object.assign(window, { finishSearch });
  });
  const page = await openLibrary(context);
  await openDeck(page, "Spanish");
  await page.getByRole("button", { name: "Show the sub-decks" }).click();
  await page.getByRole("button", { name: "Search", exact: true }).click();
  await page.getByRole("button", { name: "hablar" }).click({ button: "right" });
  const master = page.getByRole("button", { name: "Mastered" });
  await expect(master).toBeEnabled();
  await page.getByPlaceholder("Search cards").fill("hac");
  await expect(page.getByRole("button", { name: "hablar" })).toBeHidden();
  await expect(page.getByText("Selected 1")).toBeVisible();
  await expect(master).toBeDisabled();
  await page.evaluate("finishSearch()");
  await expect(page.getByText("Selected 0")).toBeVisible();
  await page.getByRole("button", { name: "hacer" }).click();
  await expect(master).toBeEnabled();
});

test("changed options of a deck are not lost when the learner goes back", async ({ context, baseURL }) => {
  await skipWelcome(context);
  await fillCollection(context, baseURL!, fill);
  const page = await openLibrary(context);
  const limit = page.getByRole("textbox", { name: "New Cards / Day" });
  const change = async (perDay: string) => {
    await page.getByRole("button", { name: "More for Spanish" }).click();
    await page.getByRole("button", { name: "Settings" }).click();
    await limit.fill(perDay);
  };
  await change("7");
  await page.goBack();
  await page.getByRole("button", { name: "Save", exact: true }).click();
  await expect(limit).toBeHidden();

  await change("9");
  await page.getByRole("button", { name: "Back" }).click();
  await page.getByRole("button", { name: "Discard" }).click();
  await expect(limit).toBeHidden();
  await page.getByRole("button", { name: "More for Spanish" }).click();
  await page.getByRole("button", { name: "Settings" }).click();
  await expect(limit).toHaveValue("7");
});

test("a deck that is saved while the learner goes back leaves no question behind", async ({
  context,
  baseURL,
}) => {
  await skipWelcome(context);
  await fillCollection(context, baseURL!, fill);
  const page = await openLibrary(context);
  await page.getByRole("button", { name: "Create Deck" }).first().click();
  await page.getByLabel("Deck Name").fill("French");
  await slowDatabase(page);
  await page.getByRole("button", { name: "Save Deck" }).click();
  await page.goBack();
  await expect(page.getByText("Save your changes?")).toBeVisible();
  await expect(page.getByText("Save your changes?")).toBeHidden();
  await page.getByRole("button", { name: "More for French" }).click();
  await expect(page.getByRole("button", { name: "Rename" })).toBeVisible();
});

/** The cards of each deck with its subdecks, by full name. Limits can make `newToday` lower than `new`. */
type Counts = Record<string, typeof nothing & { newToday?: number }>;

async function openLibrary(context: BrowserContext): Promise<Page> {
  const page = await context.newPage();
  await page.goto("/");
  await page.getByRole("button", { name: "Library" }).click();
  // The previous tab stays for a frame, and shows the same decks.
  await expect(page.getByRole("radio", { name: "Cards" })).toBeVisible();
  return page;
}

async function openDeck(page: Page, fullName: string) {
  const [name, below] = fullName.split("::");
  const rows = page.getByRole("listitem").getByRole("button", { name: new RegExp(`^${below ?? name}`) });
  // A page that is still closing may have other rows of this name.
  const row = rows.first();
  if (below && (await row.isHidden())) await page.getByRole("button", { name: "1 sub-deck" }).click();
  await row.click();
}

/** Chooses an action in the menu of the open deck. */
async function choose(page: Page, action: string) {
  await page.getByRole("button", { name: "More", exact: true }).click();
  await page.getByRole("button", { name: action }).click();
}

/** Checks every page that counts cards, starting in the library. */
async function expectOnScreens(page: Page, counts: Counts) {
  const together = { ...nothing };
  for (const [name, { all, new: fresh, due, newToday = fresh }] of Object.entries(counts)) {
    if (!name.includes("::")) {
      const tile = page.getByRole("listitem").filter({ hasText: name }).first();
      // An empty default deck is hidden if there are others.
      if (name === "Default" && all === 0) await expect(tile).toBeHidden();
      else await expect(tile).toContainText(new RegExp(`Due.${due}\\s.* Total.${all}`));
      together.all += all;
      together.new += newToday;
      together.due += due;
    }
    if (all === 0) continue;
    await openDeck(page, name);
    await expect(page.locator("dl").last()).toContainText(`Total Cards${all}Due Today${due}`);
    await page.goBack();
  }
  await page.getByRole("radio", { name: "Cards" }).click();
  await expect(page.getByText(`${together.all} cards in total`)).toBeVisible();
  await page.getByRole("button", { name: "Home" }).click();
  const goal = page.getByRole("button", { name: "Today's Study Goal" });
  await expect(goal).toContainText(`Due0Learning${together.due}New${together.new}`);
}

async function expectInCollection(context: BrowserContext, origin: string, counts: Counts) {
  const queries = Object.keys(counts).map(
    (name) =>
      `SELECT (SELECT count(*) FROM decks), count(*), total(queue = 0), total(queue IN (1, 3))
       FROM cards JOIN decks ON decks.id = did WHERE name = '${name}' OR name LIKE '${name}::%'`,
  );
  const stored = await readNumbers(context, origin, queries.join(" UNION ALL "));
  const decks = Object.values(counts);
  expect(stored).toEqual(decks.flatMap(({ all, new: fresh, due }) => [decks.length, all, fresh, due]));
}
