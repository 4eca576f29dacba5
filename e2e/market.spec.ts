import { expect, type Page, type Route, test } from "@playwright/test";
import { logIn, signUp } from "./accounts";
import { skipWelcome } from "./skipWelcome";

async function openMarket(page: Page) {
  await page.getByRole("button", { name: "Market", exact: true }).click();
  // The previous tab stays for a frame, and shows the same names.
  await expect(page.getByRole("searchbox")).toBeVisible();
}
const deck = (page: Page) => page.getByRole("button", { name: /Hiragana/ }).first();
const install = (page: Page) => page.getByRole("button", { name: "Import & Learn" });
const study = (page: Page) => page.getByRole("button", { name: "Start Learning", exact: true });

test("a new learner finds a deck, tries three cards, installs and studies it, and has it on other phones", async ({
  page,
  browser,
}) => {
  // Skips the film, which would open under the pointer.
  await page.emulateMedia({ reducedMotion: "reduce" });
  await page.goto("/");
  await page.getByRole("checkbox").check();
  await page.getByRole("button", { name: "Dive into the Knowledge Sea" }).click();
  await openMarket(page);
  await page.getByRole("radio", { name: "Categories" }).click();
  await page.getByRole("button", { name: "Languages" }).click();
  await deck(page).click();

  await page.getByRole("button", { name: "Preview online" }).click();
  for (const place of [1, 2, 3]) {
    await expect(page.getByText(`${place} / 20`)).toBeVisible();
    await page.getByRole("button", { name: "Show Answer" }).click();
    await page.getByRole("button", { name: "Remembered" }).click();
  }
  await page.goBack();

  await install(page).click();
  const person = await signUp(page);
  await study(page).click();
  await expect(page.getByText("1 / 20")).toBeVisible();
  await page.goBack();
  await page.goBack();

  await page.reload();
  await expect(page.getByText("Hiragana", { exact: true }).first()).toBeVisible();
  // The deck's picture is stored on the device.
  await expect(page.locator('main img[src^="data:"]').first()).toBeVisible();
  await openMarket(page);
  await deck(page).click();
  await expect(study(page)).toBeVisible();
  await page.goBack();
  await page.getByRole("button", { name: "Home", exact: true }).click();

  const other = await browser.newPage();
  await skipWelcome(other);
  await other.goto("/");
  await other.getByRole("button", { name: "Me", exact: true }).click();
  await other.getByRole("button", { name: "Log in", exact: true }).click();
  await logIn(other, person);
  await other.getByRole("button", { name: "Home", exact: true }).click();
  await other.getByRole("button", { name: "All Courses" }).click();
  await expect(other.getByRole("button", { name: /Hiragana.*Not downloaded.*46 cards/ })).toBeVisible();
  await other.close();
});

test("back in the market from the list of courses, the back button leads home first", async ({ page }) => {
  await skipWelcome(page);
  await page.goto("/");
  await openMarket(page);
  await page.getByRole("button", { name: "My Courses" }).click();
  await page.getByRole("button", { name: "Log In", exact: true }).click();
  await signUp(page);
  await page.getByRole("button", { name: "Go to Market" }).click();
  await expect(page.getByRole("searchbox")).toBeVisible();
  await page.goBack();
  await expect(page.locator("[aria-current=page]")).toHaveAccessibleName("Home");
});

test("a lost connection leaves nothing behind, and the next attempt works", async ({ page }) => {
  await skipWelcome(page);
  await page.route("**/api/v1/app/**", (route) => route.abort());
  await page.goto("/");
  await openMarket(page);
  const retry = page.getByRole("button", { name: "Retry" });
  await expect(retry.first()).toBeVisible();
  await expect(page.getByText("No matching decks found")).toBeHidden();
  await page.unroute("**/api/v1/app/**");
  // The market reloads when the learner returns to it.
  await page.getByRole("button", { name: "Home", exact: true }).click();
  await openMarket(page);
  await deck(page).click();

  for (const address of ["**/app/market/deck/*", "**/deck.vpack"]) {
    await page.route(address, (route) => route.abort());
    await install(page).click();
    if (address.includes("/app/")) await signUp(page);
    await expect(page.getByText(/could not be installed/)).toBeVisible();
    await expect(page.getByText(/could not be installed/)).toBeHidden();
    await page.unroute(address);
  }
  await page.goBack();
  await page.getByRole("button", { name: "Home", exact: true }).click();
  await expect(page.getByText("Start with your first deck")).toBeVisible();
  await openMarket(page);
  await deck(page).click();
  await install(page).click();
  await expect(study(page)).toBeVisible();
});

test("a large deck shows its size, and is only downloaded after a confirmation", async ({ page }) => {
  const requestedUrls: string[] = [];
  page.on("request", (request) => requestedUrls.push(request.url()));
  await page.route("**/app/market/deck/*", async (route) => {
    const json = await (await route.fetch()).json();
    json.data.deck.package_size = 30 * 1024 * 1024;
    await route.fulfill({ json });
  });
  await skipWelcome(page);
  await page.goto("/");
  const start = page.getByRole("button", { name: /Start with/ });
  await start.tap();
  await expect(page.getByRole("dialog", { name: "Download 30.0 MB?" })).toBeVisible();
  await page.getByRole("button", { name: "Cancel" }).tap();
  await start.tap();
  expect(requestedUrls.filter((address) => address.endsWith(".vpack"))).toEqual([]);
  await page.getByRole("button", { name: "Download" }).tap();
  await expect(page.getByText("Today's cards")).toBeVisible();
});

test("a deck that is no longer available shows a message, and disappears from the lists", async ({
  page,
}) => {
  await skipWelcome(page);
  await page.goto("/");
  await openMarket(page);
  await expect(deck(page)).toBeVisible();
  const respondWith = (json: object) => (route: Route) => route.fulfill({ json: { message: "", ...json } });
  await page.route("**/app/market/deck/*", respondWith({ code: 404 }));
  await page.route("**/app/market/public/decks?*", respondWith({ code: 0, data: { list: [] } }));
  await deck(page).click();
  await expect(page.getByText("no longer available")).toBeVisible();
  await expect(install(page)).toBeHidden();
  await page.goBack();
  await expect(page.getByText("No matching decks found")).toBeVisible();

  // The market refreshes when the learner comes from another tab.
  await page.unroute("**/app/market/public/decks?*");
  await page.getByRole("button", { name: "Home", exact: true }).click();
  await openMarket(page);
  await expect(deck(page)).toBeVisible();
});

test("a learner rates a deck on a small phone with large text", async ({ page }) => {
  await page.setViewportSize({ width: 360, height: 640 });
  await page.addInitScript(() => localStorage.setItem("preference.app_font_scale", "1.3"));
  await skipWelcome(page);
  await page.goto("/");
  await openMarket(page);
  await deck(page).click();
  await page.getByRole("radio", { name: "Ratings" }).click();
  await page.getByRole("button", { name: "Rate this deck" }).click();
  await signUp(page);
  for (const star of ["1 star", "5 stars"]) {
    await page.getByRole("button", { name: star }).tap();
    await expect(page.getByRole("button", { name: star })).toBeInViewport({ ratio: 1 });
  }
  await page.getByRole("button", { name: "Submit", exact: true }).click();
  await expect(page.getByRole("button", { name: "My rating 5 stars" })).toBeVisible();
});

test("the title shows the creator's name while the decks scroll", async ({ page }) => {
  await skipWelcome(page);
  await page.goto("/");
  await openMarket(page);
  await deck(page).click();
  await page.getByRole("button", { name: /Quorvale Editors/ }).click();
  const title = page.getByRole("heading", { level: 1 });
  await expect(title).toHaveText("Creator Profile");
  // The market behind this page has this text, too.
  await page.getByText("Chemical elements").filter({ visible: true }).last().scrollIntoViewIfNeeded();
  await expect(title).toContainText("Quorvale Editors");
  await page.getByRole("heading", { level: 2 }).first().scrollIntoViewIfNeeded();
  await expect(title).toHaveText("Creator Profile");
});

test("a preview card shows its picture at once, covered by the mask", async ({ page }) => {
  await page.route("**/uploads/tried/lake.svg", (route) =>
    route.fulfill({
      contentType: "image/svg+xml",
      body: '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 32 18"><rect width="32" height="18"/></svg>',
    }),
  );
  const template = { ord: 0, qfmt: "{{cloze:Masks}}{{Image}}", afmt: "{{Image}}" };
  const fields = ["Masks", "Image"].map((name, ord) => ({ ord, name }));
  const flds = ["{{c1::image-occlusion:rect:left=0.4:top=0.4:width=0.2:height=0.2}}", '<img src="lake.svg">'];
  const data = {
    total: 1,
    media_base_url: "/uploads/tried/",
    notetypes: [{ id: 7, fields, templates: [template] }],
    items: [{ note_id: 1, card_id: 1, notetype_id: 7, flds }],
  };
  await page.route("**/app/market/deck/*/cards*", (route) =>
    route.fulfill({ json: { code: 0, message: "", data } }),
  );
  await skipWelcome(page);
  await page.goto("/");
  await openMarket(page);
  await deck(page).click();
  await page.getByRole("button", { name: "Preview online" }).click();
  await page.getByRole("button", { name: "Mask 1" }).tap();
  await expect(page.getByRole("button", { name: "Mask 1" })).toHaveAttribute("aria-pressed", "false");
});
