import { type BrowserContext, expect, type Page, test } from "@playwright/test";
import { logIn, register, signUp } from "./accounts";
import { fillCollection } from "./fillCollection";
import { skipWelcome } from "./skipWelcome";

test.beforeEach(({ context }) => skipWelcome(context));

/** Adds a deck whose cards are all due. */
const addDueCards = (context: BrowserContext, origin: string, count: number) =>
  fillCollection(context, origin, [
    ["INSERT INTO decks (id, name, mtime_secs, usn, common, kind) VALUES (5, 'Due', 0, -1, x'', x'')"],
    ...Array.from({ length: count }, (_, index): [string, unknown[]][] => [
      [
        `INSERT INTO notes (id, guid, mid, mod, usn, tags, flds, sfld, csum, flags, data)
          VALUES (?1, 'note' || ?1, 1600000000000, 0, -1, '', ?2, ?2, 0, 0, '')`,
        [index + 1, `word ${index + 1}\u001fmeaning`],
      ],
      [
        `INSERT INTO cards (id, nid, did, ord, mod, usn, type, queue, due, ivl, factor, reps, lapses, left, odue, odid, flags, data)
          VALUES (?1, ?1, 5, 0, 0, -1, 2, 2, 1600000000, 10, 2500, 3, 0, 0, 0, 0, 0, '')`,
        [index + 1],
      ],
    ]).flat(),
  ]);

async function study(page: Page, { from, to, of }: { from: number; to: number; of: number }) {
  for (let card = from; card <= to; card += 1) {
    await expect(page.getByText(`${card} / ${of}`)).toBeVisible();
    await page.keyboard.press("Space");
    await expect(page.getByRole("button", { name: "Show Question" })).toBeVisible();
    await page.keyboard.press("3");
  }
}

const energy = (page: Page, count: number) => page.getByRole("button", { name: `${count} energy` });

test("a guest studies until the energy is used up, refills it, and keeps it with an account", async ({
  context,
  baseURL,
}) => {
  await addDueCards(context, baseURL!, 24);
  const page = await context.newPage();
  await page.goto("/");
  await expect(energy(page, 20)).toBeVisible();
  await page.getByText("Due", { exact: true }).first().click();
  // The 20 points last for 22 cards, since every ten cards give one back.
  await study(page, { from: 1, to: 23, of: 24 });
  await expect(page.getByText("You are out of energy")).toBeVisible();
  // Checked in each frame: on a slow machine, `expect` could miss the second in which it is visible.
  const countdown = page.waitForFunction(() => document.body.textContent.includes("Your reward in 3 s"));
  await page.getByRole("button", { name: "Watch a video" }).click();
  await countdown;
  await study(page, { from: 24, to: 24, of: 24 });

  await expect(page.getByText("Daily reward")).toBeVisible();
  await page.getByRole("button", { name: "Double it" }).click();
  await expect(page.getByText("Doubled", { exact: true })).toBeVisible();
  await page.getByRole("button", { name: "Back to Home" }).click();
  // A refill of 20, minus two cards, plus the reward twice.
  await expect(energy(page, 28)).toBeVisible();
  await page.reload();
  await expect(energy(page, 28)).toBeVisible();
  await page.getByRole("button", { name: "Me", exact: true }).click();
  await page.getByRole("button", { name: "Log in", exact: true }).click();
  await signUp(page);
  await expect(page.getByRole("button", { name: "Account Profile" })).toBeVisible();
  await page.getByRole("button", { name: "Home", exact: true }).click();
  // Plus the account's own 50.
  await expect(energy(page, 80)).toBeVisible();
});

test("a learner who is out of energy continues once midnight has refilled it", async ({
  context,
  baseURL,
}) => {
  await addDueCards(context, baseURL!, 2);
  const page = await context.newPage();
  await page.clock.install({ time: "2027-01-03T23:50:00+08:00" });
  await page.addInitScript(() => {
    const noEnergy = { daily_base_energy: 0, total_energy: 0, last_reset_date: "2027-01-03" };
    localStorage["preference.energy_profile_local_cache"] = JSON.stringify(JSON.stringify(noEnergy));
  });
  await page.goto("/");
  await page.getByText("Due", { exact: true }).first().click();
  await page.getByRole("button", { name: "Remembered" }).click();
  await expect(page.getByText("You are out of energy")).toBeVisible();
  await page.clock.fastForward("15:00");
  await page.getByRole("button", { name: "Got it" }).click();
  await expect(page.getByText("2 / 2")).toBeVisible();
});

test("offline study reaches the account once, and all of its phones", async ({
  context,
  baseURL,
  browser,
}) => {
  const person = await register(context);

  async function openAsPerson(phone: BrowserContext) {
    const page = await phone.newPage();
    await page.goto("/");
    await page.getByRole("button", { name: "Me", exact: true }).click();
    await page.getByRole("button", { name: "Log in", exact: true }).click();
    await logIn(page, person);
    await expect(page.getByRole("button", { name: "Account Profile" })).toBeVisible();
    await page.getByRole("button", { name: "Home", exact: true }).click();
    return page;
  }

  await addDueCards(context, baseURL!, 3);
  const page = await openAsPerson(context);
  await expect(energy(page, 50)).toBeVisible();
  await page.getByText("Due", { exact: true }).first().click();
  await expect(page.getByText("1 / 3")).toBeVisible();
  await context.setOffline(true);
  await study(page, { from: 1, to: 3, of: 3 });
  await expect(page.getByText("Daily reward")).toBeVisible();
  await context.setOffline(false);

  // 50, minus three cards, plus the day's reward of five.
  const otherPhone = await browser.newContext();
  await skipWelcome(otherPhone);
  const other = await openAsPerson(otherPhone);
  await expect(async () => {
    await other.reload();
    await expect(energy(other, 52)).toBeVisible({ timeout: 30_000 });
  }).toPass();
  await page.getByRole("button", { name: "Back to Home" }).click();
  await page.reload();
  await expect(energy(page, 52)).toBeVisible();
  await otherPhone.close();
});

test("a learner who has reached a deck's limit can go from the library to the games", async ({
  context,
  baseURL,
}) => {
  await addDueCards(context, baseURL!, 3);
  const page = await context.newPage();
  await page.goto("/");
  await page.getByRole("button", { name: "Library", exact: true }).click();
  await page.getByRole("button", { name: "Start Review" }).click();
  await study(page, { from: 1, to: 1, of: 3 });
  await page.getByRole("button", { name: "More", exact: true }).click();
  await page.getByRole("button", { name: "Deck Settings" }).click();
  await page.getByRole("textbox", { name: "Maximum Reviews / Day" }).fill("1");
  await page.getByRole("button", { name: "Save Deck Settings" }).click();
  await study(page, { from: 2, to: 2, of: 3 });
  await page.getByRole("button", { name: "Go to Games" }).click();
  await expect(page.getByRole("button", { name: "Games", exact: true })).toHaveAttribute(
    "aria-current",
    "page",
  );
});
