import { execFileSync } from "node:child_process";
import { expect, type Locator, type Page, test } from "@playwright/test";
import { fillCollection, type Statements } from "./fillCollection";
import { readCard } from "./readCard";
import { skipWelcome } from "./skipWelcome";

// The gallery is not part of the app's build, so it is built here.
const folder = ".cache/gallery";
test.describe.configure({ mode: "default" });
test.beforeAll(() => {
  const options = ["vite", "build", "--config", "vite.gallery.config.ts", "--logLevel", "error"];
  execFileSync("npx", ["--no-install", ...options]);
});

async function openGallery(page: Page, card = ""): Promise<void> {
  await page.route("**/gallery/**", (route) =>
    route.fulfill({ path: folder + new URL(route.request().url()).pathname.replace("/gallery", "") }),
  );
  await page.goto(`gallery/gallery.html?card=${card}`);
  await expect(page.locator("[data-card]").first()).toBeVisible();
}

const side = (page: Page, card: string, name: "front" | "back"): Locator =>
  page.locator(`[data-card="${card}"] [data-side="${name}"]`);

/** The page within the iframe of a card with custom styles. */
const pageOf = (view: Locator) => view.locator("iframe").contentFrame();

test("every kind of card shows its content, and hides the answer until the back", async ({ page }) => {
  await openGallery(page);
  const cards: [card: string, front: string[], onlyOnBack: string[]][] = [
    ["word", ["ephemeral"], ["短暂的"]],
    ["basic", ["光合作用"], ["Photosynthesis", "葡萄糖"]],
    ["cloze", ["turn glucose into ATP"], ["Mitochondria", "线粒体", "Plants have them"]],
    ["cloze-picture", ["The lake lies at", "air pressure"], ["2,300 m"]],
    ["choice", ["shortest day", "Jupiter"], ["Correct answer: B", "9 hours"]],
    ["masks", ["Parts of a flower"], ["once closed the bud"]],
    ["vocabulary", ["resilient"], ["能迅速恢复的", "enough to start again"]],
    ["formulas", ["A pen costs $5 and a book costs $10."], ["a line"]],
    ["code", ["items.at(-1)"], ["function last<T>(items: T[])", "a < b && empty"]],
    ["lists", ["apples", "Boskoop"], ["went", "Pasted black on white."]],
    ["scripts", ["図書館"], ["السلام عليكم"]],
    ["pictures", ["stand by the lake"], ["x<y", "Image not found: gone.png", "Image from the web"]],
    ["broken-template", ["{{#Front}}front front"], ["{{/Back}} back {{"]],
    ["empty", ["This side of the card is empty"], []],
  ];
  for (const [card, front, onlyOnBack] of cards) {
    for (const text of front) await expect(side(page, card, "front"), card).toContainText(text);
    for (const text of onlyOnBack) {
      await expect(side(page, card, "back"), card).toContainText(text);
      await expect(side(page, card, "front"), card).not.toContainText(text);
    }
  }
  await expect(side(page, "formulas", "back").locator(".katex-display")).toHaveCount(2);
  await expect(side(page, "formulas", "front").locator(".katex")).toHaveCount(4);
  const pictures = side(page, "pictures", "front").locator("img");
  await expect(pictures).toHaveCount(3);
  for (const picture of await pictures.all()) await expect(picture).not.toHaveJSProperty("naturalWidth", 0);
});

for (const theme of ["light", "dark"]) {
  test(`imported cards show the same text as in a plain page, in the ${theme} theme`, async ({
    page,
  }, testInfo) => {
    await openGallery(page, `imported&theme=${theme}`);
    const all = page.locator("[data-card]");
    const cards = await all.evaluateAll((found) => found.map(({ dataset }) => ({ ...dataset })));
    const viewOf = (card = "", name: "app" | "plain") =>
      page.locator(`[data-card="${card}"] [data-view=${name}]`);

    const readPlain = ({ card }: DOMStringMap) =>
      pageOf(viewOf(card, "plain")).locator("body.card").evaluate(readCard, 1.1);
    const expected = await Promise.all(cards.map(readPlain));
    const readShown = ({ card, mode }: DOMStringMap) => {
      const view = viewOf(card, "app");
      const content = mode === "webview" ? pageOf(view).locator("#qa") : view.locator(".card-content");
      // Shorter than the timeout of the comparison, so that the error names a card that never loads.
      return content.evaluate(readCard, 3, { timeout: 50_000 });
    };
    let different: { card?: string }[] = [];
    const compare = async () => {
      const actual = await Promise.all(cards.map(readShown));
      different = cards
        .map(({ card }, index) => ({ card, expected: expected[index], actual: actual[index] }))
        .filter(({ expected, actual }) => actual !== expected);
      return different;
    };
    await expect.configure({ soft: true }).poll(compare, { timeout: 60_000 }).toEqual([]);

    // Wide enough for both views side by side.
    await page.setViewportSize({ width: 800, height: 844 });
    for (const { card } of different) {
      const path = testInfo.outputPath(`${card}.png`);
      await page.locator(`[data-card="${card}"]`).screenshot({ path });
      await testInfo.attach(`${card}, in the app and in a plain page`, { path });
    }
  });
}

test("content from a wide page fits on the card, and a drawing without a size is visible", async ({
  page,
}) => {
  await openGallery(page, "copied");
  const back = side(page, "copied", "back");
  const { right } = await back.evaluate((card) => card.getBoundingClientRect());
  const ends = await back.getByText("must not break").evaluate((line) => line.getBoundingClientRect().right);
  expect(ends).toBeLessThan(right);
  await expect.poll(async () => (await back.locator("img").boundingBox())?.width).toBeGreaterThan(200);
});

test("a page with a script fits on the card, too", async ({ page }) => {
  await openGallery(page, "imported-wide");
  const text = pageOf(side(page, "imported-wide", "front")).getByText("Which part of a cell");
  await expect
    .poll(() => text.evaluate((element) => element.getBoundingClientRect().right <= innerWidth))
    .toBe(true);
});

for (const [card, wrong, right] of [
  ["choice", "A. Earth", "B. Jupiter"],
  ["beautified-choice", "A. Lyon", "C. Paris"],
] as const) {
  test(`an option can be chosen once, and shows only then whether it is right: ${card}`, async ({ page }) => {
    await openGallery(page, card);
    const options = side(page, card, "front").getByRole("listitem");
    const row = (name: string) => options.filter({ has: page.getByRole("button", { name }) });
    await expect(row(right)).toHaveClass(/border-line/);
    await row(wrong).tap();
    await expect(row(wrong)).toHaveClass(/border-danger/);
    await expect(row(right)).toHaveClass(/border-success/);
    await expect(row(right).getByRole("button")).toBeDisabled();
    await expect(side(page, card, "back")).toContainText("Your choice: A");
  });
}

test("masks, blanks and hints open on a tap", async ({ page }) => {
  await openGallery(page);
  for (const card of ["masks", "beautified-masks"]) {
    const mask = side(page, card, "front").getByRole("button", { name: "Mask 1" });
    await expect(mask).toHaveAttribute("aria-pressed", "true");
    await mask.tap();
    await expect(mask).toHaveAttribute("aria-pressed", "false");
  }

  const cloze = side(page, "cloze", "front");
  await cloze.getByRole("button", { name: /hint: organelle/ }).tap();
  await expect(cloze).toContainText("Mitochondria turn glucose");

  const vocabulary = side(page, "vocabulary", "front");
  await expect(vocabulary).not.toContainText("/rɪˈzɪliənt/");
  await vocabulary.getByRole("button", { name: "Show Reading" }).tap();
  await expect(vocabulary).toContainText("/rɪˈzɪliənt/");
});

test("each typed blank is compared with its own answer", async ({ page }) => {
  await openGallery(page, "type-cloze");
  await side(page, "type-cloze", "front").getByLabel("Blank 1").fill("goed");
  await side(page, "type-cloze", "front").getByLabel("Blank 2").fill("gone");
  const back = side(page, "type-cloze", "back");
  await expect(back).toContainText("Fully Correct: gone");
  await expect(back).toContainText("Your Answergoed");
});

test("the sounds of a side play one after the other", async ({ page }) => {
  await openGallery(page, "turning-vocabulary");
  const card = page.locator("[data-card='turning-vocabulary']");
  const playing = card.getByRole("button", { name: /^(Stop|Pause)$/ });
  await card.getByRole("button", { name: "Turn the card" }).tap();
  await expect(playing).toHaveCount(1);
  await expect(playing).toHaveCount(0);
  await card.getByRole("button", { name: "Play resilient.mp3" }).tap();
  await expect(playing).toHaveCount(1);
});

test("a card with custom styles keeps its script, sounds, hints and formulas", async ({ page }) => {
  await openGallery(page, "turning-beautified");
  const card = page.locator("[data-card='turning-beautified']");
  const inside = pageOf(card);
  const steps = await page.evaluate(() => history.length);
  await expect(inside.getByText("7 letters")).toBeVisible();
  await expect(inside.getByText("Boltzmann's grave")).toBeHidden();
  await inside.getByText("Show Clue").tap();
  await expect(inside.getByText("Boltzmann's grave")).toBeVisible();
  await inside.getByRole("button", { name: "rise.wav" }).tap();
  await expect(inside.locator(".is-playing")).toHaveCount(1);

  await inside.getByText("7 letters").tap();
  await expect(inside.locator(".katex:visible")).toHaveCount(1);
  await expect(inside.locator("img:visible")).not.toHaveJSProperty("naturalWidth", 0);
  await expect(inside.getByText("7 letters")).toBeVisible();
  await expect(inside.locator(".box").last()).toHaveCSS("background-image", /^url\("data:image/);
  // Turning the card adds no step to the history.
  expect(await page.evaluate(() => history.length)).toBe(steps);
});

test("such a card works if it is turned back before the answer has loaded", async ({ page }) => {
  await openGallery(page, "turning-beautified");
  const card = page.locator("[data-card='turning-beautified']");
  const inside = pageOf(card);
  await expect(inside.getByText("7 letters")).toBeVisible();
  await card.getByRole("button", { name: "Turn the card" }).evaluate(async (button: HTMLElement) => {
    button.click();
    const pageText = () => button.parentElement?.querySelector("iframe")?.srcdoc;
    while (!pageText()?.includes('id="side-answer"')) await new Promise((resolve) => setTimeout(resolve));
    button.click();
  });
  await expect(inside.locator("#side-question")).toBeVisible();
  await expect(inside.locator(".is-playing")).toHaveCount(0);
  await inside.getByRole("button", { name: "rise.wav" }).tap();
  await expect(inside.locator(".is-playing")).toHaveCount(1);
  await expect(inside.getByText("7 letters")).toBeVisible();
});

test("imported cards keep what their styles hide, and what their scripts write", async ({ page }) => {
  await openGallery(page, "imported-scripts");
  const front = pageOf(side(page, "imported-scripts", "front"));
  const back = pageOf(side(page, "imported-scripts", "back"));
  await expect(front.getByText("clothes, or a plane")).toBeHidden();
  await front.getByText("Show hint").tap();
  await expect(front.getByText("clothes, or a plane")).toBeVisible();
  await front.getByRole("button", { name: "take" }).tap();
  await expect(front.getByRole("button", { name: "3: take" })).toBeVisible();
  await expect(back.getByText("起飞；脱下")).toBeVisible();
  await expect(back.locator("img")).not.toHaveJSProperty("naturalWidth", 0);

  await openGallery(page, "imported-overlay");
  const overlay = pageOf(side(page, "imported-overlay", "front"));
  const [mask, picture] = await Promise.all(
    ["#io-overlay", "#io-original"].map((id) => overlay.locator(id).boundingBox()),
  );
  expect(mask?.y).toBe(picture?.y);
  await overlay.getByText("Lift the mask").tap();
  await expect(overlay.locator("#io-overlay")).toBeHidden();
});

test("swipes and keys on such a card reach the app, but not events that a script forges", async ({
  page,
}) => {
  await openGallery(page, "turning-beautified");
  await page.evaluate(() => {
    const names: string[] = [];
    Object.assign(window, { eventNames: names });
    for (const name of ["pointerdown", "pointerup", "pointercancel"])
      addEventListener(name, () => names.push(name));
    addEventListener("keydown", (event) => names.push(event.key));
  });
  const takeEvents = () =>
    page.evaluate(() => (window as unknown as { eventNames: string[] }).eventNames.splice(0));
  const inside = pageOf(page.locator("[data-card='turning-beautified']"));
  const forge = () =>
    inside.locator("body").evaluate((body) => {
      for (const name of ["pointerdown", "pointerup"]) {
        parent.postMessage({ type: "pointer", name, x: 0, y: 0 }, "*");
        body.dispatchEvent(new PointerEvent(name, { bubbles: true, isPrimary: true, screenX: 300 }));
      }
      parent.postMessage({ type: "key", key: "4" }, "*");
      body.dispatchEvent(new KeyboardEvent("keydown", { key: "4", bubbles: true }));
    });
  await inside.getByText("Show Clue").click();
  await expect.poll(takeEvents).toEqual(["pointerdown", "pointerup"]);
  // A script forges events right after a real touch. The real events that follow show that none got through.
  await forge();
  await inside.getByText("Show Clue").click();
  await page.keyboard.press("4");
  const all: string[] = [];
  await expect
    .poll(async () => all.push(...(await takeEvents())) && all)
    .toEqual(["pointerdown", "pointerup", "4"]);
});

test("malicious content cannot reach the app, and loads and reads nothing", async ({ page, context }) => {
  const requests: string[] = [];
  // Only requests that pass the content security policy get here. Those of the gallery are answered before.
  await context.route("**/*", (route) => {
    requests.push(route.request().url());
    return route.abort();
  });
  for (const card of ["hostile", "hostile-page"]) {
    await openGallery(page, card);
    const address = page.url();
    for (const name of ["front", "back"] as const) {
      const view = side(page, card, name);
      if (card === "hostile-page") {
        await expect(pageOf(view).locator("#probe").first()).toHaveText("reached: nothing");
      } else {
        await expect(view.getByText("covers the app")).toBeAttached();
        for (const text of ["tap me", "script link", "hidden script link", "data link"]) {
          await view.getByText(text, { exact: true }).tap();
        }
      }
    }
    // Nothing covers the app's own controls.
    await page.getByRole("radio", { name: "dark" }).tap();
    await expect(page.locator("html")).toHaveAttribute("data-theme", "dark");
    expect(await page.evaluate(() => (window as { attacked?: string }).attacked)).toBeUndefined();
    expect(page.url()).toBe(address);
    expect(context.pages()).toHaveLength(1);
  }
  // A card that navigates away is shown again without its scripts.
  await openGallery(page, "hostile-leaving");
  await expect(pageOf(side(page, "hostile-leaving", "front")).getByText("Still here")).toBeVisible();
  await expect(pageOf(side(page, "hostile-leaving", "back")).getByText("The back, too")).toBeVisible();
  expect(requests).toEqual([]);
});

test("an endless script is removed, and the card stays", async ({ page }) => {
  await openGallery(page, "hostile-endless");
  const view = side(page, "hostile-endless", "front");
  await expect(pageOf(view).getByText("Still here")).toBeVisible();
  await expect(pageOf(view).getByText("Hidden by the style")).toBeHidden();
});

test("the back button works after a card whose script adds steps to the history", async ({
  page,
  context,
  baseURL,
}) => {
  await skipWelcome(context);
  const script = `<script>addEventListener("load", () => setTimeout(() => {
    for (const step of ["one", "two"]) { location.hash = step; history.pushState(step, ""); }
    document.body.append("lost in history");
  }))</script>`;
  const addCard = (id: number, deck: string, notetype: number, text: string): Statements => [
    [
      "INSERT INTO decks (id, name, mtime_secs, usn, common, kind) VALUES (?, ?, 0, -1, x'', x'')",
      [id, deck],
    ],
    [
      `INSERT INTO notes (id, guid, mid, mod, usn, tags, flds, sfld, csum, flags, data)
        VALUES (?1, 'note' || ?1, ?2, 0, -1, '', ?3, 'a', 0, 0, '')`,
      [id, notetype, `${text}\u001f`],
    ],
    [
      `INSERT INTO cards (id, nid, did, ord, mod, usn, type, queue, due, ivl, factor, reps, lapses, left, odue, odid, flags, data)
      VALUES (?1, ?1, ?1, 0, 0, -1, 0, 0, 1, 0, 2500, 0, 0, 0, 0, 0, 0, '')`,
      [id],
    ],
  ];
  await fillCollection(context, baseURL!, [
    ...addCard(5, "A maze", 1600000000000, "in"),
    ...addCard(6, "A meadow", 1600000000002, "{{c1::out}}"),
    [
      `INSERT INTO template_beautify_configs (ntid, ord, qfmt, afmt, render_engine, created_at, updated_at)
       VALUES (1600000000000, 0, ?, 'back', 'webview', 0, 0)`,
      [script],
    ],
  ]);
  await page.goto("/");
  const close = page.getByRole("button", { name: "Close", exact: true });
  await page.getByText("A maze").first().click();
  await expect(page.locator("iframe").first().contentFrame().getByText("lost in history")).toBeVisible();
  await close.click();
  await expect(close).toBeHidden();
  await page.getByText("A meadow").first().click();
  await expect(close).toBeVisible();
  await page.goBack();
  await expect(close).toBeHidden();
});
