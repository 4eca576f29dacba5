import { type Browser, expect, type Page, test } from "@playwright/test";

// A game takes a minute, with somebody who thinks.
test.setTimeout(240_000);

/** A phone of its own, with a new account, in the lobby. */
async function openLobby(browser: Browser, name: string) {
  const username = `${name}${Math.floor(Math.random() * 1e9)}`;
  const phone = await browser.newContext();
  await phone.addInitScript(() => localStorage.setItem("preference.has_completed_card_onboarding", "true"));
  const person = { username, password: "secret1", re_password: "secret1" };
  const device = { device_id: "1", device_name: "1", os_type: "web" };
  await phone.request.post("/api/v1/auth/register", { data: { ...person, ...device } });
  const page = await phone.newPage();
  await page.goto("/");
  await page.getByRole("button", { name: "Games", exact: true }).tap();
  await page.getByRole("button", { name: "Turn duel", exact: true }).tap();
  await play(page).tap();
  await page.getByRole("button", { name: "Log in", exact: true }).tap();
  await page.getByPlaceholder(/Enter your (email|username)/).fill(username);
  await page.getByPlaceholder("Enter your password").fill("secret1");
  await page.getByRole("checkbox").last().check();
  await page.getByRole("button", { name: "Log In", exact: true }).tap();
  // The game goes on where it needed the account.
  await page.getByRole("button", { name: /How to learn well/ }).tap();
  return page;
}

const play = (page: Page) => page.getByRole("button", { name: /^Play Turn duel for \d+ gems$/ });
const gems = (page: Page, count: number) => page.getByRole("button", { name: `${count} gems`, exact: true });
const isOver = (page: Page) => page.getByRole("heading", { name: "Result" }).isVisible();

/** Answers whatever is asked, until it is over. */
async function playToTheEnd(page: Page, onRound?: (round: number) => Promise<void>) {
  const options = page.getByRole("article").locator("button:enabled");
  const state = async () =>
    (await isOver(page)) ? "over" : (await options.count()) > 0 ? "asked" : "waiting";
  for (let round = 1; ; round += 1) {
    await expect.poll(state, { timeout: 60_000 }).not.toBe("waiting");
    if (await isOver(page)) return;
    await onRound?.(round);
    // Somebody who thinks for too long finds the question closed.
    await options
      .first()
      .tap({ timeout: 5000 })
      .catch(() => {});
  }
}

/** What was right is paid, five points each. */
async function expectPaidResult(page: Page) {
  const score = await page
    .getByRole("main")
    .getByText(/^\d+:\d+$/)
    .textContent();
  const right = Number(score?.split(":")[0]);
  await expect(page.getByText(right > 0 ? `+${5 * right}` : "0", { exact: true }).first()).toBeVisible();
}

test("two learners find each other and play, though one of them drives through a tunnel", async ({
  browser,
}) => {
  const [anna, ben] = await Promise.all([openLobby(browser, "anna"), openLobby(browser, "ben")]);
  await Promise.all([
    expect(anna.getByText(/^ben\d+$/).first()).toBeVisible(),
    expect(ben.getByText(/^anna\d+$/).first()).toBeVisible(),
  ]);
  const tunnel = async (round: number) => {
    if (round !== 2) return;
    await anna.context().setOffline(true);
    await expect(anna.getByText("Connection lost, coming back…")).toBeVisible();
    await new Promise((resolve) => setTimeout(resolve, 5000));
    await anna.context().setOffline(false);
    await expect(anna.getByText("Connection lost, coming back…")).toBeHidden();
  };
  await Promise.all([playToTheEnd(anna, tunnel), playToTheEnd(ben)]);
  await Promise.all([expectPaidResult(anna), expectPaidResult(ben)]);
  await Promise.all([anna.context().close(), ben.context().close()]);
});

test("whoever leaves before the game gets the gems back, and the next game is whole", async ({ browser }) => {
  const page = await openLobby(browser, "carl");
  await expect(page.getByText("Looking for somebody")).toBeVisible();
  await page.getByRole("button", { name: "Cancel", exact: true }).tap();
  await expect(gems(page, 10)).toBeVisible();

  await page.getByRole("button", { name: "Start a game" }).tap();
  await page.locator("[data-entry]", { hasText: "Play the AI" }).tap();
  await expect(page.getByText("Get ready", { exact: true })).toBeVisible();
  await page.goBack();
  await expect(gems(page, 10)).toBeVisible();

  await page.getByRole("button", { name: "Start a game" }).tap();
  await page.locator("[data-entry]", { hasText: "Play the AI" }).tap();
  await expect(page.getByRole("article")).toBeVisible();
  await page.goBack();
  await page.getByRole("button", { name: "Continue" }).tap();
  await playToTheEnd(page);
  await expectPaidResult(page);
  await page.getByRole("button", { name: "Back to lobby" }).tap();
  await expect(gems(page, 4)).toBeVisible();
  await expect(page.getByRole("definition").first()).toHaveText("1");
  await page.context().close();
});
