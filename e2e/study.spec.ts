import { type BrowserContext, expect, type Page, test } from "@playwright/test";
import { fillCollection, longSteps, readNumbers, type Statements } from "./fillCollection";
import { flick } from "./flick";
import { skipWelcome } from "./skipWelcome";
import { slide } from "./slide";
import { standing } from "./standing";
import { tapTwice } from "./tapTwice";

const unit = "\u001f";

interface NewCard {
  /** The number of a built-in note type. */
  kind: number;
  fields: readonly string[];
}

/** One new card for each way of answering. The typed one comes last. */
const everyKind: readonly NewCard[] = [
  { kind: 0, fields: ["la maison", "the house"] },
  { kind: 2, fields: ["{{c1::Canberra}} is the capital of Australia.", ""] },
  { kind: 7, fields: ["Which planet is the largest?", "A. Mars<br>B. Jupiter<br>C. Venus", "B", "By far."] },
  { kind: 0, fields: ["el perro", "the dog"] },
  { kind: 1, fields: ["Capital of France?", "<b>Paris</b>"] },
];

const deckOf = (cards: readonly NewCard[]): Statements => [
  ["INSERT INTO decks (id, name, mtime_secs, usn, common, kind) VALUES (5, 'Every kind', 0, -1, x'', x'')"],
  ...cards.flatMap(({ kind, fields }, index): [string, unknown[]][] => [
    [
      `INSERT INTO notes (id, guid, mid, mod, usn, tags, flds, sfld, csum, flags, data)
        VALUES (?1, 'note' || ?1, ?2, 0, -1, '', ?3, ?3, 0, 0, '')`,
      [index + 1, 1600000000000 + kind, fields.join(unit)],
    ],
    [
      `INSERT INTO cards (id, nid, did, ord, mod, usn, type, queue, due, ivl, factor, reps, lapses, left, odue, odid, flags, data)
      VALUES (?1, ?1, 5, 0, 0, -1, 0, 0, ?1, 0, 2500, 0, 0, 0, 0, 0, 0, '')`,
      [index + 1],
    ],
  ]),
];

test.beforeEach(({ context }) => skipWelcome(context));

async function openDeck(context: BrowserContext): Promise<Page> {
  const page = await context.newPage();
  await page.goto("/");
  await page.getByText("Every kind").first().click();
  // Waits until the page has opened, since touches by position would miss it.
  await standing(page.getByRole("button", { name: "Close" }));
  return page;
}

/** Waits for a card. The next one is already rendered below it, so the place in the queue identifies it. */
async function waitForCard(page: Page, text: string, place: string) {
  await expect(page.getByText(place)).toBeVisible();
  await expect(page.getByText(text).first()).toBeVisible();
}

test("a session stores one review for each card, even if the learner answers hastily", async ({
  context,
  baseURL,
}) => {
  await fillCollection(context, baseURL!, [...deckOf(everyKind), longSteps]);
  let page = await openDeck(context);

  await waitForCard(page, "la maison", "1 / 5");
  await page.getByRole("button", { name: "Star", exact: true }).click();
  await page.getByRole("button", { name: "More ratings" }).click();
  await page.getByRole("button", { name: "Mastered" }).dblclick();
  await waitForCard(page, "is the capital", "2 / 5");
  await page.keyboard.press("Space");
  await expect(page.getByRole("button", { name: "Show Question" })).toBeVisible();
  await Promise.all(["4", "4", "1"].map((key) => page.keyboard.press(key)));

  // After the app was closed, the session continues where it stopped.
  await waitForCard(page, "largest", "3 / 5");
  await page.close();
  page = await openDeck(context);
  await waitForCard(page, "largest", "1 / 3");

  await page.getByRole("button", { name: "B. Jupiter" }).dblclick();
  await expect(page.getByRole("button", { name: "Show Question" })).toBeVisible();
  await expect(page.getByText("By far.", { exact: true })).toBeVisible();
  // The card is already rated, so a swipe only continues.
  await swipe(page, { x: 200, y: 0 });
  await waitForCard(page, "el perro", "2 / 3");
  // The card can be tried again, but keeps its rating.
  await page.getByRole("button", { name: "Previous" }).click();
  await page.getByRole("button", { name: "A. Mars" }).click();
  await expect(page.getByRole("button", { name: "Show Question" })).toBeVisible();
  await page.getByRole("button", { name: "Next" }).click();
  await waitForCard(page, "el perro", "2 / 3");
  await swipe(page, { x: 20, y: 0 });
  await expect(page.getByText("2 / 3")).toBeVisible();
  await page.getByRole("button", { name: "Forgot" }).dblclick();

  await waitForCard(page, "Capital of France?", "3 / 3");
  await page.getByRole("textbox").fill(" paris ");
  await Promise.all([page.keyboard.press("Enter"), page.keyboard.press("Enter")]);
  await expect(page.getByRole("button", { name: "Show Question" })).toBeVisible();
  await page.getByRole("button", { name: "Next" }).click();
  await expect(page.getByText("Awesome!")).toBeVisible();
  await expect(page.getByText("5 cards", { exact: true })).toBeVisible();
  await page.getByRole("button", { name: "Missed & Starred" }).click();
  // Includes the starred card.
  await waitForCard(page, "el perro", "1 / 2");
  await page.close();

  const reviews = await readNumbers(context, baseURL!, "SELECT cid, ease FROM revlog ORDER BY cid, id");
  expect(reviews).toEqual([1, 4, 2, 4, 3, 3, 4, 1, 5, 3]);
});

test("a tap goes to the card that has just appeared, not to the one that still flies off", async ({
  context,
  baseURL,
}) => {
  const question = everyKind[2]!;
  const longer = {
    ...question,
    fields: ["Which<br>planet<br>is<br>the largest?", ...question.fields.slice(1)],
  };
  await fillCollection(context, baseURL!, [...deckOf([longer, question]), longSteps]);
  const page = await openDeck(context);
  // On a slow phone, a finger can tap as soon as the card appears.
  const tapping = page.evaluate(
    () =>
      new Promise<void>((resolve) => {
        const watcher = new MutationObserver(() => {
          const [option] = [...document.querySelectorAll("[aria-label='B. Jupiter']")].filter(
            (each) => !each.closest("[aria-hidden=true], [inert]"),
          );
          if (!option || !document.body.textContent.includes("2 / 2")) return;
          watcher.disconnect();
          const { x, y, width, height } = option.getBoundingClientRect();
          (document.elementFromPoint(x + width / 2, y + height / 2) as HTMLElement).click();
          resolve();
        });
        watcher.observe(document.body, { subtree: true, childList: true, characterData: true });
      }),
  );
  await page.getByRole("button", { name: "Next", exact: true }).tap();
  await tapping;
  await expect(page.getByRole("button", { name: /^Next.*Good/ })).toBeVisible();
});

test("a double tap on the rating in the button for the next card does not answer that card", async ({
  context,
  baseURL,
}) => {
  await fillCollection(context, baseURL!, [...deckOf([everyKind[2]!, everyKind[2]!]), longSteps]);
  const page = await openDeck(context);
  await page.getByRole("button", { name: "B. Jupiter" }).click();
  await page.getByText("You rated it Good").dblclick();
  await waitForCard(page, "largest", "2 / 2");
  await page.getByRole("button", { name: "B. Jupiter" }).click();
  await expect(page.getByText("You rated it Good")).toBeVisible();
});

test("a finger that rests on the button after a double tap does not rate the next card", async ({
  context,
  baseURL,
}) => {
  await fillCollection(context, baseURL!, [...deckOf([everyKind[0]!, everyKind[3]!]), longSteps]);
  const page = await openDeck(context);
  const { centre } = await standing(page.getByRole("button", { name: "Remembered" }));
  await tapTwice(page, centre, () => expect(page.getByText("2 / 2")).toBeVisible(), 420);
  await page.getByRole("button", { name: "Forgot" }).tap();
  await expect(page.getByText("Awesome!")).toBeVisible();
  await page.close();
  expect(await readNumbers(context, baseURL!, "SELECT cid, ease FROM revlog ORDER BY id")).toEqual([
    1, 3, 2, 1,
  ]);
});

test("a tap right after a quick swipe turns the next card", async ({ context, baseURL }) => {
  await fillCollection(context, baseURL!, deckOf([everyKind[0]!, everyKind[3]!]));
  const page = await openDeck(context);
  await flick(page, { x: 60, y: 400 }, { x: 330, y: 400 });
  await expect(page.getByText("2 / 2")).toBeVisible();
  await page.touchscreen.tap(195, 400);
  await expect(page.getByRole("button", { name: "Show Question" })).toBeVisible();
});

test("the mask that a card asks for is in sight on both sides, also at the end of a tall picture", async ({
  context,
  baseURL,
}) => {
  const svg = "%3Csvg xmlns=%22http://www.w3.org/2000/svg%22 width=%22500%22 height=%22900%22/%3E";
  const mask = "{{c1::image-occlusion:rect:left=0.2:top=0.9:width=0.6:height=0.05}}";
  const fields = [mask, `<img src="data:image/svg+xml,${svg}">`, "", "", ""];
  await fillCollection(context, baseURL!, deckOf([{ kind: 5, fields }]));
  const page = await openDeck(context);
  await page.setViewportSize({ width: 360, height: 640 });
  const askedMask = page.getByRole("button", { name: /^Mask 1/ });
  await expect(askedMask).toBeInViewport({ ratio: 1 });
  await page.getByRole("button", { name: "Show Answer" }).tap();
  await expect(page.getByRole("button", { name: "Show Question" })).toBeVisible();
  await expect(askedMask).toBeInViewport({ ratio: 1 });

  // A learner who reads the beginning stays there, also if the card gets another size.
  await page.getByRole("button", { name: "Back to the top" }).tap();
  await expect(askedMask).not.toBeInViewport();
  await page.setViewportSize({ width: 360, height: 620 });
  await page.waitForTimeout(500);
  await expect(askedMask).not.toBeInViewport();
});

test("the back button closes an enlarged picture, not the session", async ({ context, baseURL }) => {
  const picture = '<img src="data:image/svg+xml,%3Csvg xmlns=%22http://www.w3.org/2000/svg%22/%3E">';
  await fillCollection(context, baseURL!, deckOf([{ kind: 0, fields: [`the house ${picture}`, "…"] }]));
  const page = await openDeck(context);
  await page.getByRole("button", { name: "Enlarge the image" }).first().tap();
  const enlarged = page.locator("dialog[open]");
  await expect(enlarged).toBeVisible();
  await page.goBack();
  await expect(enlarged).toBeHidden();
  await waitForCard(page, "the house", "1 / 1");
});

test("a card whose answer cannot be stored stays, and can be answered again", async ({
  context,
  baseURL,
}) => {
  await fillCollection(context, baseURL!, [
    ...deckOf([everyKind[2]!, everyKind[0]!]),
    longSteps,
    // Simulates a full disk for the rating "Again".
    ["CREATE TRIGGER full BEFORE INSERT ON revlog WHEN NEW.ease = 1 BEGIN SELECT RAISE(ABORT, 'full'); END"],
  ]);
  const page = await openDeck(context);
  const failure = page.getByText("Failed to save review record").last();

  await waitForCard(page, "largest", "1 / 2");
  await page.getByRole("button", { name: "A. Mars" }).click();
  await expect(failure).toBeVisible();
  await expect(page.getByRole("button", { name: "A. Mars" })).toHaveAttribute("aria-pressed", "false");
  await page.getByRole("button", { name: "B. Jupiter" }).click();
  await expect(page.getByRole("button", { name: "Show Question" })).toBeVisible();
  await page.getByRole("button", { name: "Next" }).click();

  await waitForCard(page, "la maison", "2 / 2");
  await expect(failure).toBeHidden();
  await swipe(page, { x: -200, y: 0 });
  await expect(failure).toBeVisible();
  await waitForCard(page, "la maison", "2 / 2");
  await swipe(page, { x: 200, y: 0 });
  await expect(page.getByText("Awesome!")).toBeVisible();
  await page.close();
  expect(await readNumbers(context, baseURL!, "SELECT cid, ease FROM revlog ORDER BY cid")).toEqual([
    1, 3, 2, 3,
  ]);
});

test("a learner can admit not knowing, skipped cards come back, and then cards in learning steps", async ({
  context,
  baseURL,
}) => {
  await context.addInitScript(() => localStorage.setItem("preference.review_interaction_mode", '"tap"'));
  await fillCollection(context, baseURL!, deckOf([everyKind[0]!, everyKind[2]!, everyKind[4]!]));
  const page = await openDeck(context);
  const tap = (name: string | RegExp) => page.getByRole("button", { name }).tap();

  await waitForCard(page, "la maison", "1 / 3");
  // The ratings are not available yet.
  await page.keyboard.press("3");
  await tap("Next");
  await waitForCard(page, "largest", "2 / 3");
  // A tap beside the options does nothing.
  await page.getByText("Which planet").first().tap();
  await tap("I don't know");
  await expect(page.getByText("Correct answer: B", { exact: true })).toBeVisible();
  await tap(/^Next.*Again/);
  await waitForCard(page, "Capital of France?", "3 / 3");
  await tap("Check Answer");
  await expect(page.getByText("Please enter your answer")).toBeVisible();
  // On a small phone with an open keyboard, the question stays visible, and no button moves away.
  await page.setViewportSize({ width: 360, height: 340 });
  await page.getByRole("textbox").tap();
  await expect(page.getByRole("button", { name: "Close" })).toBeHidden();
  await tap("I don't know");
  await page.setViewportSize({ width: 390, height: 844 });
  await tap(/^Next.*Again/);
  await waitForCard(page, "la maison", "3 / 3");
  await tap("Show Answer");
  await tap(/^Easy/);

  await waitForCard(page, "largest", "2 / 3");
  await tap("B. Jupiter");
  await expect(page.getByRole("button", { name: /^Next.*Good/ })).toBeVisible();
  await page.close();
  expect(await readNumbers(context, baseURL!, "SELECT cid, ease FROM revlog ORDER BY id")).toEqual([
    2, 1, 3, 1, 1, 4, 2, 3,
  ]);
});

test("one of several right options is not enough, and without a known answer the learner decides", async ({
  context,
  baseURL,
}) => {
  const planets = { kind: 7, fields: ["Which are planets?", "A. Mars<br>B. the Moon<br>C. Venus", "AC", ""] };
  const capital = { kind: 0, fields: ["The capital of Italy?<br>A. Milan<br>B. Rome<br>C. Turin", "B"] };
  const large = { kind: 1, fields: ["What else is large?", "big; huge"] };
  await fillCollection(context, baseURL!, [...deckOf([planets, planets, capital, large]), longSteps]);
  const page = await openDeck(context);
  const option = (name: string) => page.getByRole("button", { name }).first();
  const check = page.getByRole("button", { name: "Check Answer" });
  await option("A. Mars").tap();
  await check.tap();
  await expect(page.getByText("Incorrect")).toBeVisible();
  await page.getByRole("button", { name: "Next" }).tap();
  await waitForCard(page, "Which are planets?", "2 / 4");
  // Deselects both options, and selects them again.
  for (const name of ["C. Venus", "B. the Moon", "B. the Moon", "A. Mars"]) {
    const wasPicked = (await option(name).getAttribute("aria-pressed")) === "true";
    await option(name).tap();
    await expect(option(name)).toHaveAttribute("aria-pressed", String(!wasPicked));
  }
  await check.tap();
  await expect(page.getByText("Correct", { exact: true })).toBeVisible();
  await page.getByRole("button", { name: /^Next.*Good/ }).tap();

  await waitForCard(page, "The capital of Italy?", "3 / 4");
  await option("A. Milan").tap();
  await page.getByRole("button", { name: "Show Question" }).tap();
  await option("B. Rome").tap();
  await expect(page.getByRole("button", { name: "Show Question" })).toBeVisible();
  await expect(option("B. Rome")).toHaveAttribute("aria-pressed", "true");
  await expect(option("A. Milan")).toHaveAttribute("aria-pressed", "false");
  await page.getByRole("button", { name: "Forgot" }).tap();

  await waitForCard(page, "What else is large?", "4 / 4");
  await page.getByRole("textbox").fill("huge");
  await page.keyboard.press("Enter");
  await page.getByRole("button", { name: "Remembered" }).tap();
  await expect(page.getByRole("heading", { name: "Awesome!" })).toBeVisible();
  await page.close();
  expect(await readNumbers(context, baseURL!, "SELECT ease FROM revlog ORDER BY id")).toEqual([1, 3, 1, 3]);
});

test("Enter goes to the next blank, and only rates the card after the last one", async ({
  context,
  baseURL,
}) => {
  const known = { kind: 6, fields: ["{{c1::Rome}} is the capital of {{c1::Italy}}.", ""] };
  const unknown = { kind: 6, fields: ["{{c1::Brno}}, {{c1::Graz}} and {{c1::Lviv}} are cities.", ""] };
  await fillCollection(context, baseURL!, deckOf([known, unknown]));
  const page = await openDeck(context);
  const type = async (blank: number, text: string) => {
    await expect(page.getByRole("textbox", { name: `Blank ${blank}` })).toBeFocused();
    await page.keyboard.type(text);
    await page.keyboard.press("Enter");
  };
  await page.getByRole("textbox", { name: "Blank 1" }).tap();
  await type(1, "Rome");
  await type(2, "Italy");
  await page.getByRole("button", { name: /^Next/ }).tap();
  await page.getByRole("textbox", { name: "Blank 1" }).tap();
  await type(1, "Brno");
  await type(2, "");
  await type(3, "");
  await expect(page.getByRole("button", { name: "Show Question" })).toBeVisible();
  await page.close();
  expect(await readNumbers(context, baseURL!, "SELECT ease FROM revlog")).toEqual([3, 1]);
});

test("vertical swipes only scroll a long card, however often", async ({ context, baseURL }) => {
  // Swipes also work if they start on code or a table.
  const lines = "<p>A long question goes on for many lines.</p><pre>code\n</pre>".repeat(30);
  const asPage = "<style>i { display: none }</style><i></i>";
  const cards = [
    { kind: 0, fields: [lines, "short"] },
    { kind: 0, fields: [asPage + lines, "short"] },
    { kind: 7, fields: [lines, "A. yes<br>B. no", "A", ""] },
  ];
  await fillCollection(context, baseURL!, deckOf(cards));
  const page = await openDeck(context);
  await waitForCard(page, "A long question", "1 / 3");
  await page.getByRole("button", { name: "Don't show this again" }).tap();
  await expect(page.locator("main:focus")).toBeVisible();
  const drag = (y: number, from = 400 - y / 2, x = 0) =>
    slide(page, { x: 195, y: from }, { x: 195 + x, y: from + y });
  const currentCard = (selector: string) => page.locator(`${selector}:not([inert] *)`);
  const place = async () => {
    const isPage = (await currentCard("iframe").count()) > 0;
    const view = isPage
      ? currentCard("iframe").contentFrame().locator("html")
      : currentCard("[data-card-scroll]");
    return view.evaluate(({ scrollTop }) => scrollTop);
  };
  const flickBack = () => drag(300).then(place);

  for (const card of ["1 / 3", "2 / 3"]) {
    await expect(page.getByText(card)).toBeVisible();
    await expect.poll(place).toBe(0);
    await drag(-300);
    await expect.poll(place).toBeGreaterThan(200);
    await expect.poll(flickBack).toBe(0);
    await drag(300);
    // A thumb may start with a sideways movement.
    await slide(page, { x: 195, y: 300 }, { x: 205, y: 500 }, { via: { x: 215, y: 302 } });
    await expect(page.getByText(card)).toBeVisible();
    // The card can be swiped in any direction by its header, and sideways by its text.
    if (card === "1 / 3") {
      const label = await page.getByText("Front").first().boundingBox();
      await drag(300, label!.y);
    } else await drag(10, 400, 150);
  }
  await waitForCard(page, "A long question", "3 / 3");
  // This card is rated by its options, not by swipes.
  await drag(-300);
  await expect.poll(place).toBeGreaterThan(200);
  await expect.poll(flickBack).toBe(0);
  await drag(300);
  await expect(page.getByText("3 / 3")).toBeVisible();
  await page.close();
  expect(await readNumbers(context, baseURL!, "SELECT ease FROM revlog ORDER BY id")).toEqual([4, 3]);
});

test("a drag does not rate the next card if its own card is rated meanwhile", async ({
  context,
  baseURL,
}) => {
  const asPage = "<style>i { display: none }</style><i></i>";
  const fronts = ["first", "second", `${asPage}third`, `${asPage}fourth`];
  const cards = fronts.map((front) => ({ kind: 0, fields: [front, "back"] }));
  await fillCollection(context, baseURL!, [...deckOf(cards), longSteps]);
  const page = await openDeck(context);
  const browser = await context.newCDPSession(page);
  const touch = (type: "touchStart" | "touchMove" | "touchEnd", ...xs: number[]) =>
    browser.send("Input.dispatchTouchEvent", { type, touchPoints: xs.map((x) => ({ x, y: 400 })) });
  for (const [front, nextPlace, key] of [
    ["first", "2 / 4", "4"],
    ["second", "3 / 4", "3"],
    ["third", "4 / 4", "4"],
  ] as const) {
    await standing(page.getByRole("button", { name: "Remembered" }));
    await touch("touchStart", 100);
    for (const x of [120, 160, 200]) await touch("touchMove", x);
    await expect(page.locator("[data-dragging]")).toBeAttached();
    await page.keyboard.press(key);
    await expect(page.getByText(nextPlace)).toBeVisible();
    await touch("touchMove", 220);
    await touch("touchEnd");
    // Two ratings within 300 ms count once. The rated card flies off for as long.
    await expect(page.getByText(front)).toHaveCount(0);
  }
  await page.touchscreen.tap(250, 400);
  await expect(page.getByRole("button", { name: "Show Question" })).toBeVisible();
  await page.close();
  expect(await readNumbers(context, baseURL!, "SELECT cid, ease FROM revlog ORDER BY id")).toEqual([
    1, 4, 2, 3, 3, 4,
  ]);
});

/** As on a slow phone, the card at this place is rendered for a while. The result resolves when that starts. */
async function renderSlowly(page: Page, place: string) {
  await page.evaluate((text) => {
    const watcher = new MutationObserver(() => {
      if (!document.body.textContent.includes(text)) return;
      watcher.disconnect();
      console.log("rendering");
      for (const start = performance.now(); performance.now() - start < 3000; );
    });
    watcher.observe(document.body, { subtree: true, childList: true, characterData: true });
  }, place);
  return { start: page.waitForEvent("console", (message) => message.text() === "rendering") };
}

test("input from before the next card was drawn does not rate that card", async ({ context, baseURL }) => {
  const cards = ["first", "second", "third", "fourth"].map((front) => ({ kind: 0, fields: [front, "back"] }));
  await fillCollection(context, baseURL!, [...deckOf(cards), longSteps]);
  const page = await openDeck(context);
  const browser = await context.newCDPSession(page);
  const touch = (type: "touchStart" | "touchMove" | "touchEnd", ...touchPoints: { x: number; y: number }[]) =>
    browser.send("Input.dispatchTouchEvent", { type, touchPoints });
  const { centre: forgot } = await standing(page.getByRole("button", { name: "Forgot" }));
  const earlyInputs = [
    () => [touch("touchStart", forgot), touch("touchEnd")],
    () => [browser.send("Input.dispatchKeyEvent", { type: "keyDown", key: "1" })],
    () => [
      touch("touchStart", { x: 300, y: 400 }),
      ...[260, 200, 140].map((x) => touch("touchMove", { x, y: 400 })),
      touch("touchEnd"),
    ],
  ];
  for (const [index, makeInput] of earlyInputs.entries()) {
    const nextPlace = `${index + 2} / 4`;
    const rendering = await renderSlowly(page, nextPlace);
    const rating = page.getByRole("button", { name: "Remembered" }).tap();
    await rendering.start;
    await Promise.all([rating, ...makeInput()]);
    await standing(page.getByRole("button", { name: "Remembered" }));
    await expect(page.getByText(nextPlace)).toBeVisible();
  }
  await page.close();
  expect(await readNumbers(context, baseURL!, "SELECT cid, ease FROM revlog ORDER BY id")).toEqual([
    1, 3, 2, 3, 3, 3,
  ]);
});

test("an impatient second tap on the button for the next card does not answer that card", async ({
  context,
  baseURL,
}) => {
  await fillCollection(context, baseURL!, [...deckOf([everyKind[2]!, everyKind[2]!]), longSteps]);
  const page = await openDeck(context);
  await page.getByRole("button", { name: "B. Jupiter" }).tap();
  const next = page.getByRole("button", { name: /^Next.*Good/ });
  const { centre } = await standing(next);
  const browser = await context.newCDPSession(page);
  const rendering = await renderSlowly(page, "2 / 2");
  const firstTap = next.tap();
  await rendering.start;
  // Beside the first tap. At the same place, it might count as part of a double tap.
  const place = { ...centre, x: centre.x - 60 };
  await Promise.all([
    firstTap,
    browser.send("Input.dispatchTouchEvent", { type: "touchStart", touchPoints: [place] }),
    browser.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [] }),
  ]);
  await waitForCard(page, "largest", "2 / 2");
  await page.getByRole("button", { name: "B. Jupiter" }).tap();
  await expect(page.getByText("You rated it Good")).toBeVisible();
});

test("a card with a page of its own reacts to touches, however busy the phone was when it loaded", async ({
  context,
  baseURL,
}) => {
  const front = "<style>i { display: none }</style><i></i>first";
  await fillCollection(context, baseURL!, deckOf([{ kind: 0, fields: [front, "back"] }]));
  // Delays the work that React has scheduled, such as effects, until the card's page has loaded.
  await context.addInitScript(() => {
    const { postMessage } = MessagePort.prototype;
    MessagePort.prototype.postMessage = function (message: unknown, ...rest: never[]) {
      const send = () => postMessage.call(this, message, ...rest);
      if (message === null) setTimeout(send, 500);
      else send();
    };
  });
  const page = await openDeck(context);
  await expect(page.locator("iframe").first().contentFrame().getByText("first")).toBeVisible();
  await page.touchscreen.tap(195, 400);
  await expect(page.getByRole("button", { name: "Show Question" })).toBeVisible();
});

test("a rating from the fan menu counts, even if the learner goes back while the menu closes", async ({
  context,
  baseURL,
}) => {
  await fillCollection(context, baseURL!, [...deckOf([everyKind[0]!, everyKind[3]!]), longSteps]);
  const page = await openDeck(context);
  await page.getByRole("button", { name: "More ratings" }).tap();
  // In one step, since the menu closes within half a second.
  await page.getByRole("button", { name: "Mastered" }).evaluate((option: HTMLElement) => {
    option.click();
    history.back();
  });
  await waitForCard(page, "el perro", "2 / 2");
});

test("with the largest text, a tap on the middle of the field for the answer does not rate the card", async ({
  context,
  baseURL,
}) => {
  await fillCollection(context, baseURL!, deckOf([everyKind[4]!]));
  const page = await openDeck(context);
  await page.setViewportSize({ width: 360, height: 640 });
  await page.addStyleTag({ content: ":root { --text-scale: 2 !important }" });
  await page.getByRole("textbox").tap();
  await expect(page.getByRole("textbox")).toBeFocused();
});

test("after seeing the answer, the learner rates the card, whatever the timer or an edit does", async ({
  context,
  baseURL,
}) => {
  await context.addInitScript(() => localStorage.setItem("preference.review_timer_seconds", "60"));
  const question = { kind: 7, fields: ["Which planet is the largest?", "A. Mars<br>B. Jupiter", "", ""] };
  await fillCollection(context, baseURL!, [...deckOf([question]), longSteps]);
  const page = await openDeck(context);
  const tap = (name: string) => page.getByRole("button", { name, exact: true }).tap();
  await expect(page.getByRole("timer")).toBeVisible();
  await page.getByRole("button", { name: "B. Jupiter" }).tap();
  await tap("Show Question");
  await expect(page.getByRole("button", { name: "Show Answer" })).toBeVisible();
  // Otherwise, the card would turn back at once after the time limit.
  await expect(page.getByRole("timer")).toBeHidden();
  await tap("Show Answer");
  await tap("Edit Card");
  await tap("B is correct");
  await tap("Save");
  await expect(page.getByText("Correct answer: B").first()).toBeVisible();
  await tap("Remembered");
  await expect(page.getByRole("heading", { name: "Awesome!" })).toBeVisible();
  await page.close();
  expect(await readNumbers(context, baseURL!, "SELECT ease FROM revlog")).toEqual([3]);
});

test("the next morning, the app shows what is due, and not that yesterday's cards are done", async ({
  context,
  baseURL,
}) => {
  await fillCollection(context, baseURL!, [...deckOf([everyKind[0]!]), longSteps]);
  await context.clock.setFixedTime("2026-03-10T03:59+08:00");
  const page = await openDeck(context);
  await page.getByRole("button", { name: "Remembered" }).tap();
  await expect(page.getByText("Awesome!")).toBeVisible();
  const returnAt = async (time: string) => {
    await page.clock.setFixedTime(`2026-03-10T${time}+08:00`);
    await page.evaluate(() => document.dispatchEvent(new Event("visibilitychange")));
  };
  // The new day has begun, but the learner is reading the results.
  await returnAt("04:01");
  await page.getByRole("button", { name: "Review Ahead" }).tap();
  await expect(page.getByRole("dialog")).toBeVisible();
  await returnAt("08:00");
  await expect(page.getByText("Awesome!")).toBeHidden();
  await expect(page.getByRole("button", { name: "Start study" })).toBeVisible();
});

test("cards can be studied in a browser without `Intl.Segmenter`", async ({ context, baseURL }) => {
  await fillCollection(context, baseURL!, [...deckOf([everyKind[0]!]), longSteps]);
  await context.addInitScript("delete Intl.Segmenter");
  const page = await openDeck(context);
  await page.getByRole("button", { name: "Remembered" }).click();
  await expect(page.getByText("Awesome!")).toBeVisible();
});

async function swipe(page: Page, by: { x: number; y: number }) {
  const from = { x: 195, y: 400 };
  await page.mouse.move(from.x, from.y);
  await page.mouse.down();
  await page.mouse.move(from.x + by.x / 2, from.y + by.y / 2, { steps: 5 });
  await page.mouse.move(from.x + by.x, from.y + by.y, { steps: 5 });
  await page.mouse.up();
}

test("the space bar turns the next card, even after a click on a rating", async ({ context, baseURL }) => {
  await fillCollection(context, baseURL!, [...deckOf([everyKind[0]!, everyKind[3]!]), longSteps]);
  const page = await openDeck(context);
  await waitForCard(page, "la maison", "1 / 2");
  await page.getByRole("button", { name: "Remembered" }).click();
  await waitForCard(page, "el perro", "2 / 2");
  await page.keyboard.press("Space");
  await expect(page.getByRole("button", { name: "Show Question" })).toBeVisible();
});

test("a key that is held down on a button rates only one card", async ({ context, baseURL }) => {
  const cards = ["one", "two", "three"].map((front) => ({ kind: 0, fields: [front, "back"] }));
  await fillCollection(context, baseURL!, [...deckOf(cards), longSteps]);
  const page = await openDeck(context);
  await page.getByRole("button", { name: "Remembered" }).focus();
  await page.keyboard.down("Enter");
  await waitForCard(page, "two", "2 / 3");
  // Without a release, this is a repetition.
  await page.keyboard.down("Enter");
  await page.keyboard.up("Enter");
  await page.keyboard.press("4");
  await waitForCard(page, "three", "3 / 3");
  await page.close();
  expect(await readNumbers(context, baseURL!, "SELECT cid FROM revlog ORDER BY id")).toEqual([1, 2]);
});

test("quick presses of an arrow key go on by one card each", async ({ context, baseURL }) => {
  const cards = ["one", "two", "three"].map((front) => ({ kind: 0, fields: [front, "back"] }));
  await fillCollection(context, baseURL!, deckOf(cards));
  const page = await openDeck(context);
  await waitForCard(page, "one", "1 / 3");
  await page.keyboard.press("ArrowRight");
  await page.keyboard.press("ArrowRight");
  await waitForCard(page, "three", "3 / 3");
});

test("the space bar presses the focused button, also after its page has closed again", async ({
  context,
  baseURL,
}) => {
  await fillCollection(context, baseURL!, [...deckOf([everyKind[0]!]), longSteps]);
  const page = await openDeck(context);
  const edit = page.getByRole("button", { name: "Edit Card" });
  const editor = page.getByRole("heading", { name: "Edit Card" });
  while (!(await edit.evaluate((button) => button === document.activeElement)))
    await page.keyboard.press("Tab");
  for (let times = 0; times < 2; times += 1) {
    await page.keyboard.press("Space");
    await expect(editor).toBeVisible();
    // The page below is hidden after the animation.
    await expect(edit).toBeHidden();
    await page.goBack();
    await expect(edit).toBeFocused();
  }
});

test("keyboard users hear whether an answer was right, and never lose the focus", async ({
  context,
  baseURL,
}) => {
  await fillCollection(context, baseURL!, [...deckOf([everyKind[4]!, everyKind[2]!]), longSteps]);
  const page = await openDeck(context);
  const spoken = page.locator("p[aria-live]").last();
  const hasFocus = () => page.evaluate(() => document.activeElement !== document.body);
  await waitForCard(page, "Capital of France?", "1 / 2");
  await page.getByRole("textbox").fill("Lyon");
  await page.keyboard.press("Enter");
  await expect(spoken).toHaveText(/^Wrong\. .*Paris/);
  await expect.poll(hasFocus).toBe(true);
  await page.getByRole("button", { name: "Next" }).press("Enter");
  await page.getByRole("button", { name: "B. Jupiter" }).press("Enter");
  await expect(spoken).toContainText(/^Correct\. /);
  await expect(page.getByRole("button", { name: "Show Question" })).toBeVisible();
  await expect.poll(hasFocus).toBe(true);
  await page.getByRole("button", { name: "Next" }).press("Enter");
  await expect(page.getByRole("heading", { name: "Awesome!" })).toBeFocused();
});
