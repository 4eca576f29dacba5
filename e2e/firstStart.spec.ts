import { expect, type Page, test } from "@playwright/test";
import { signUp } from "./accounts";
import { fillCollection } from "./fillCollection";
import { skipWelcome } from "./skipWelcome";

const sections = (page: Page) => page.getByRole("navigation", { name: "Main sections" });
const startButton = (page: Page) => page.getByRole("button", { name: "Dive into the Knowledge Sea" });

/** Opens the start page without the film before it. */
async function openStartPage(page: Page) {
  await page.emulateMedia({ reducedMotion: "reduce" });
  await page.goto("/");
}

async function start(page: Page) {
  await openStartPage(page);
  await page.getByRole("checkbox").check();
  await startButton(page).click();
  await expect(sections(page)).toBeVisible();
}

test.describe("a new learner", () => {
  test("accepts the agreement once, and sees home at once from then on", async ({ page }) => {
    await openStartPage(page);
    await startButton(page).click();
    await expect(page.getByText("Please read and accept")).toBeVisible();
    await page.getByRole("button", { name: "Privacy Policy" }).click();
    await expect(page.getByRole("dialog", { name: "Privacy Policy" })).toContainText("stays on your device");
    await page.getByRole("button", { name: "Got it" }).click();
    await expect(page.getByRole("checkbox")).not.toBeChecked();

    await page.getByRole("checkbox").check();
    await startButton(page).click();
    await expect(page.getByText("Start with your first deck")).toBeVisible();
    await page.reload();
    await expect(sections(page)).toBeVisible();
    await expect(startButton(page)).toBeHidden();
  });

  test("sees a film before the start page, unless it is late or motion is reduced, and can skip it", async ({
    page,
  }) => {
    // The clock stands still, so that nothing is late on a slow machine.
    await page.clock.install({ time: 0 });
    await page.clock.pauseAt(1000);
    await page.goto("/");
    const canPlay = await page.evaluate(() =>
      document.createElement("video").canPlayType('video/mp4; codecs="avc1.42001f"'),
    );
    test.skip(!canPlay, "This browser cannot play MP4 films");
    const skip = page.getByRole("button", { name: "Skip" });
    await skip.click();
    await expect(startButton(page)).toBeVisible();

    const requestedUrls: string[] = [];
    await page.route("**/welcome*.mp4", (route) => {
      requestedUrls.push(route.request().url());
    });
    await page.reload();
    await expect.poll(() => requestedUrls.length).toBe(1);
    await expect(startButton(page)).toBeHidden();
    await page.clock.runFor(1500);
    await expect(startButton(page)).toBeVisible();
    await expect(skip).toBeHidden();

    await openStartPage(page);
    await expect(startButton(page)).toBeVisible();
    expect(requestedUrls).toHaveLength(1);
  });

  test("does not wait for the film on a slow network", async ({ page }) => {
    const requestedUrls: string[] = [];
    page.on("request", (request) => requestedUrls.push(request.url()));
    await page.route("**/assets/index-*.js", async (route) => {
      await new Promise((done) => setTimeout(done, 600));
      await route.continue();
    });
    await page.goto("/");
    await expect(startButton(page)).toBeVisible();
    expect(requestedUrls.join()).not.toContain("welcome");
  });

  test("studies the first deck at once, and keeps it with an account", async ({ page }) => {
    await start(page);
    await page.getByRole("button", { name: /Start with/ }).tap();
    await page.getByRole("button", { name: "I don't know" }).tap();
    await page.getByRole("button", { name: /You rated it/ }).tap();
    await page.getByRole("button", { name: "Close" }).tap();
    await expect(page.getByRole("button", { name: "Today's Study Goal" })).toContainText("1/ 8");

    await sections(page).getByRole("button", { name: "Me", exact: true }).tap();
    await page.getByRole("button", { name: "Log in", exact: true }).tap();
    await signUp(page);
    await sections(page).getByRole("button", { name: "Home", exact: true }).tap();
    await page.getByRole("button", { name: "All Courses" }).tap();
    await expect(page.getByText("1 course", { exact: true })).toBeVisible();
  });

  test("is guided from a new deck to its first card, and then to studying", async ({ page }) => {
    await start(page);
    await page.getByRole("button", { name: "Create Deck" }).tap();
    await page.getByRole("textbox").first().fill("Capitals");
    await page.getByRole("button", { name: "Save" }).tap();
    await page.getByRole("button", { name: "Deck Capitals" }).waitFor();
    await page.getByRole("button", { name: "Back" }).tap();
    await expect(page.getByText('"Capitals" has no cards yet')).toBeVisible();

    await page.getByRole("button", { name: "Write a Card" }).tap();
    await page.getByRole("textbox", { name: "Front", exact: true }).fill("Peru");
    await page.getByRole("textbox", { name: "Back", exact: true }).fill("Lima");
    await page.getByRole("button", { name: "Save", exact: true }).tap();
    await page.getByRole("button", { name: "Today's Study Goal" }).tap();
    await expect(page.getByText("Peru").first()).toBeVisible();
  });

  test("keeps all settings after a restart", async ({ page }) => {
    await start(page);
    await sections(page).getByRole("button", { name: "Me", exact: true }).click();
    await page.getByRole("radio", { name: "Natural" }).click();
    await page.getByRole("radio", { name: "XL" }).click();
    await page.getByRole("button", { name: "Settings" }).click();
    await page.getByRole("slider", { name: "Daily New Cards Limit" }).press("ArrowRight");
    await expect(page.getByText("25 cards")).toBeVisible();
    await page.getByText("Interaction Mode").click();
    await page.getByRole("radio", { name: "Tap bottom action buttons" }).click();
    await page.getByText("Language", { exact: true }).click();
    await page.getByRole("radio", { name: "简体中文" }).click();

    const everythingChanged = async () => {
      await expect(page.locator("html")).toHaveAttribute("data-theme", "natural");
      await expect(page.locator("html")).toHaveCSS("font-size", "20.8px");
      await expect(page.getByText("25 张")).toBeVisible();
      await expect(page.getByText("点击按钮评分")).toBeVisible();
    };
    await everythingChanged();
    await page.reload();
    await page.getByRole("button", { name: "我的" }).click();
    await page.getByRole("button", { name: "设置" }).click();
    await everythingChanged();
  });
});

const now = Date.parse("2026-03-11T23:50:00+08:00");

test("home counts the studied cards, and resets at midnight", async ({ page, context, baseURL }) => {
  await skipWelcome(context);
  await context.clock.install({ time: now });
  await fillCollection(context, baseURL as string, [
    ["INSERT INTO decks (id, name, mtime_secs, usn, common, kind) VALUES (5, 'Verbs', 0, -1, x'', x'')"],
    ...[1, 2, 3].flatMap((id): [string, unknown[]][] => [
      [
        `INSERT INTO notes (id, guid, mid, mod, usn, tags, flds, sfld, csum, flags, data)
          VALUES (?1, 'note' || ?1, (SELECT id FROM notetypes ORDER BY id LIMIT 1), 0, -1, '', 'front' || char(31) || 'back', 'front', 0, 0, '')`,
        [id],
      ],
      [
        `INSERT INTO cards (id, nid, did, ord, mod, usn, type, queue, due, ivl, factor, reps, lapses, left, odue, odid, flags, data)
          VALUES (?1, ?1, 5, 0, 0, -1, 2, 2, ?2, 5, 2500, 3, 0, 0, 0, 0, 0, '')`,
        [id, now / 1000 - id],
      ],
    ]),
  ]);
  await page.goto("/");
  const goal = page.getByRole("button", { name: "Today's Study Goal" });
  const week = page.getByRole("listitem");
  await expect(goal).toContainText("0/ 3");
  await expect(page.getByRole("button", { name: "Verbs 0/3 cards" })).toBeVisible();
  await expect(week.filter({ hasText: "Today" }).getByLabel("not studied yet")).toBeVisible();

  await goal.click();
  await page.getByRole("button", { name: "Remembered" }).click();
  await page.getByRole("button", { name: "Close" }).click();
  await expect(goal).toContainText("1/ 3");
  await expect(page.getByRole("button", { name: "Verbs 1/3 cards" })).toBeVisible();
  await expect(page.getByText("Streak 1 Day")).toBeVisible();
  await expect(week.filter({ hasText: "Today" }).getByLabel("studied", { exact: true })).toBeVisible();

  await page.clock.runFor("11:00");
  await expect(goal).toContainText("0/ 2");
  await expect(week.filter({ hasText: "Wed" }).getByLabel("studied", { exact: true })).toBeVisible();
  await expect(week.filter({ hasText: "Today" }).getByLabel("not studied yet")).toBeVisible();
  await expect(page.getByText("Streak 1 Day")).toBeVisible();
});
