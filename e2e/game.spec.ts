import { type Browser, expect, type Page, test } from "@playwright/test";
import { logIn, register } from "./accounts";
import { readNumbers } from "./fillCollection";
import { standing } from "./standing";
import { tapTwice } from "./tapTwice";

/** The smallest phone, with the largest text. */
const tiny = { viewport: { width: 320, height: 568 }, textScale: 1.3 };

// A match takes one to two minutes, and longer on a busy machine.
test.describe.configure({ timeout: 600_000 });

const deckButton = (page: Page) => page.getByRole("button", { name: /How to learn well/ });

/** Opens the choice of a deck for this mode, on a new phone with a new account. */
async function openLobby(
  browser: Browser,
  name: string,
  mode: string,
  { viewport, textScale }: Partial<typeof tiny> = {},
) {
  const phone = await browser.newContext(viewport && { viewport });
  await phone.addInitScript((scale) => {
    localStorage.setItem("preference.has_completed_card_onboarding", "true");
    if (scale) localStorage.setItem("preference.app_font_scale", String(scale));
  }, textScale);
  const person = await register(phone, name);
  const page = await phone.newPage();
  await page.goto("/");
  await page.getByRole("button", { name: "Games", exact: true }).tap();
  const card = page.getByRole("button", { name: mode });
  if ((await card.getAttribute("aria-pressed")) === "false") await card.tap();
  await page.getByRole("button", { name: new RegExp(`${mode}.*Play`) }).tap();
  await page.getByRole("button", { name: "Log in", exact: true }).tap();
  await logIn(page, person);
  // After the login, the game continues where it needed the account.
  await expect(deckButton(page)).toBeVisible();
  return page;
}

/** Starts all searches at the same time, or an AI player would join the first one on a slow machine. */
const findOpponents = (...pages: readonly Page[]) => Promise.all(pages.map((page) => deckButton(page).tap()));

const gemButton = (page: Page, count: number) =>
  page.getByRole("button", { name: new RegExp(`^${count} gems?$`) });
const isOver = (page: Page) => page.getByRole("heading", { name: "Result" }).isVisible();

/** Answers all questions until the match is over. */
async function playToTheEnd(page: Page, onRound?: (round: number) => Promise<void>) {
  const options = page.getByRole("article").locator("button:enabled");
  const buzzer = page.getByRole("button", { name: "BUZZ" });
  const state = async () => {
    if (await isOver(page)) return "over";
    if ((await buzzer.count()) > 0) return "open";
    return (await options.count()) > 0 ? "asked" : "waiting";
  };
  for (let round = 1; ; round += 1) {
    await expect.poll(state, { timeout: 60_000 }).not.toBe("waiting");
    if (await isOver(page)) return;
    await onRound?.(round);
    // The opponent may be faster.
    if ((await state()) === "open") await buzzer.tap({ timeout: 1000 }).catch(() => {});
    // The question may have timed out.
    await options
      .first()
      .tap({ timeout: 5000 })
      .catch(() => {});
  }
}

/** Each right answer earns five points of experience. */
async function expectPaidResult(page: Page) {
  const result = page.getByRole("main").filter({ hasText: "XP earned" });
  const score = await result.getByText(/^\d+:\d+$/).textContent();
  await expect(result).toContainText(new RegExp(`XP earned\\+?${5 * Number(score?.split(":")[0])}\\D`));
}

/** Watches a match to its end. Returns the questions that were out of sight beside their answers. */
const findHiddenQuestions = (page: Page) =>
  page.evaluate(async () => {
    const hiddenQuestions = new Set<string>();
    let hiddenChecks = 0;
    while (![...document.querySelectorAll("h1")].some(({ textContent }) => textContent === "Result")) {
      await new Promise((resolve) => setTimeout(resolve, 200));
      const [answer, question, header] = ["[aria-label='Correct answer']", "h2", "header"].map((part) =>
        document.querySelector(`article ${part}`)?.getBoundingClientRect(),
      );
      const isHidden = answer && question && header && question.bottom < header.bottom + 16;
      // The question may still be scrolling into view.
      hiddenChecks = isHidden ? hiddenChecks + 1 : 0;
      if (hiddenChecks > 4) hiddenQuestions.add(document.querySelector("article h2")!.textContent);
    }
    return [...hiddenQuestions];
  });

test("two learners are matched and play, even if one of them loses the connection", async ({ browser }) => {
  const [anna, ben] = await Promise.all([
    openLobby(browser, "anna", "Turn Duel"),
    openLobby(browser, "ben", "Turn Duel", tiny),
  ]);
  await findOpponents(anna, ben);
  await Promise.all([
    expect(anna.getByText(/^ben\d+$/).first()).toBeVisible(),
    expect(ben.getByText(/^anna\d+$/).first()).toBeVisible(),
  ]);
  const goOffline = async (round: number) => {
    if (round !== 2) return;
    await anna.context().setOffline(true);
    await expect(anna.getByText("Connection lost. Reconnecting…")).toBeVisible();
    await new Promise((resolve) => setTimeout(resolve, 5000));
    await anna.context().setOffline(false);
    await expect(anna.getByText("Connection lost. Reconnecting…")).toBeHidden();
  };
  const [hiddenQuestions] = await Promise.all([
    findHiddenQuestions(ben),
    playToTheEnd(anna, goOffline),
    playToTheEnd(ben),
  ]);
  expect(hiddenQuestions).toEqual([]);
  await Promise.all([expectPaidResult(anna), expectPaidResult(ben)]);
  await Promise.all([anna.context().close(), ben.context().close()]);
});

/** Returns for each round whether the wheel stops on a field of this player. */
async function watchWheel(page: Page, rounds: number) {
  const wheel = page.locator(".wheel-spinning");
  const isMine: boolean[] = [];
  for (let round = 1; round <= rounds; round += 1) {
    // A wheel that has just been removed has no computed style.
    const turns = await wheel.evaluate(
      (element) => Number.parseFloat((element as HTMLElement).style.getPropertyValue("--turn")),
      undefined,
      { timeout: 60_000 },
    );
    // Every second of the eight fields belongs to this player.
    isMine.push(Math.floor(8 - 8 * (turns % 1)) % 2 === 0);
    await expect(wheel).toBeHidden();
  }
  return isMine;
}

test("the wheel stops on the same player on both phones", async ({ browser }) => {
  const [anna, ben] = await Promise.all([
    openLobby(browser, "anna", "Roulette"),
    openLobby(browser, "ben", "Roulette"),
  ]);
  await findOpponents(anna, ben);
  const [wheelOfAnna, wheelOfBen] = await Promise.all([
    watchWheel(anna, 6),
    watchWheel(ben, 6),
    playToTheEnd(anna),
    playToTheEnd(ben),
  ]);
  expect(wheelOfAnna).toEqual(wheelOfBen.map((isMine) => !isMine));
  await Promise.all([expectPaidResult(anna), expectPaidResult(ben)]);
  await Promise.all([anna.context().close(), ben.context().close()]);
});

/**
 * Presses the buzzer, and lifts the finger half a second after the options have replaced it. Returns whether
 * that was an answer, which locks the options.
 */
async function buzzSlowly(page: Page) {
  const option = page.locator("article button").last();
  await expect(page.locator(".buzz-panel")).toBeVisible();
  const { x, y, width, height } = (await option.boundingBox())!;
  const finger = await page.context().newCDPSession(page);
  const touchPoints = [{ x: x + width / 2, y: y + height / 2 }];
  await finger.send("Input.dispatchTouchEvent", { type: "touchStart", touchPoints });
  await expect(option).toBeEnabled();
  await page.waitForTimeout(500);
  await finger.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [] });
  await page.waitForTimeout(100);
  return option.isDisabled();
}

test("the player who buzzes first answers, and a short video earns a bonus", async ({ browser }) => {
  const [anna, ben] = await Promise.all([
    openLobby(browser, "anna", "Speed Buzz"),
    openLobby(browser, "ben", "Speed Buzz"),
  ]);
  await findOpponents(anna, ben);
  // Ben waits, or he might be faster.
  expect(await buzzSlowly(anna)).toBe(false);
  await Promise.all([playToTheEnd(anna), playToTheEnd(ben)]);
  await Promise.all([expectPaidResult(anna), expectPaidResult(ben)]);
  await anna.getByRole("button", { name: "Watch & claim" }).tap();
  await expect(anna.getByText("Bonus loot: +2 energy, +3 gems, +20 XP")).toBeVisible();
  await expect(anna.getByText("Claimed", { exact: true })).toBeVisible();

  // The second tap of a double tap must not cancel the new match.
  const again = await standing(anna.getByRole("button", { name: "Play Again" }));
  const cancel = anna.getByRole("button", { name: "Cancel Match", exact: true });
  await tapTwice(anna, again.centre, () => expect(cancel).toBeVisible());
  await expect(anna.getByRole("article")).toBeVisible();
  await Promise.all([anna.context().close(), ben.context().close()]);
});

test("leaving before the match refunds the gems, and the next match is complete", async ({
  browser,
  baseURL,
}) => {
  const page = await openLobby(browser, "carl", "Survival");
  await findOpponents(page);
  const phone = page.context();
  await expect(page.getByText("Matching…")).toBeVisible();
  await page.getByRole("button", { name: "Cancel Match", exact: true }).tap();
  await expect(gemButton(page, 10)).toBeVisible();

  await page.getByRole("button", { name: "Start a game" }).tap();
  await page.locator("[data-entry]", { hasText: "Play the AI" }).tap();
  await expect(page.getByText("Get ready", { exact: true })).toBeVisible();
  await page.goBack();
  await expect(gemButton(page, 10)).toBeVisible();

  await page.getByRole("button", { name: "Market", exact: true }).tap();
  // The previous tab stays for a frame, and shows the same name.
  await expect(page.getByRole("searchbox")).toBeVisible();
  await page
    .getByRole("button", { name: /How to learn well/ })
    .first()
    .tap();
  await page.getByRole("button", { name: "Import & Learn" }).tap();
  await expect(page.getByRole("button", { name: "Start Learning", exact: true })).toBeVisible();
  await page.goBack();
  await page.getByRole("button", { name: "Games", exact: true }).tap();
  await page.getByRole("button", { name: "Rules & Settings" }).tap();
  await page.getByRole("switch", { name: "Sync to FSRS Review Schedule" }).tap();
  await page.goBack();

  await page.getByRole("button", { name: "Start a game" }).tap();
  await page.locator("[data-entry]", { hasText: "Play the AI" }).tap();
  await playToTheEnd(page);
  await expectPaidResult(page);
  // Four gems are left, and the video adds three.
  await page.getByRole("button", { name: "Watch & claim" }).tap();
  await expect(page.getByText("Claimed", { exact: true })).toBeVisible();
  await page.getByRole("button", { name: "Play Again" }).tap();
  await expect(page.getByRole("article")).toBeVisible({ timeout: 40_000 });
  await page.goBack();
  await page.getByRole("button", { name: "Continue" }).tap();
  await page.goBack();
  await page.getByRole("button", { name: "Exit Match" }).tap();
  await expect(gemButton(page, 1)).toBeVisible();
  await expect(page.getByRole("definition").first()).toHaveText("2");
  await page.close();
  // The questions were cards from the learner's own collection.
  const reviews = "SELECT count(*) > 0 FROM revlog WHERE is_extra = 1";
  expect(await readNumbers(phone, baseURL!, reviews)).toEqual([1]);
  await phone.close();
});
