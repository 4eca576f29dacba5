import { expect, type Page, test } from "@playwright/test";
import { fillCollection, type Statements } from "./fillCollection";
import { skipWelcome } from "./skipWelcome";
import { slide } from "./slide";

/** A note type like those of other programs, with one note for each text. */
function notesOf(
  template: { css: string; qfmt: string; afmt: string },
  texts: readonly string[],
): Statements {
  const { css, ...formats } = template;
  const rows = texts.flatMap(
    (text, index): Statements => [
      [
        "INSERT INTO notes VALUES (?1, 'imported' || ?1, 9, 0, -1, '', ?2, 'a', 0, 0, '')",
        [100 + index, `${text}\u001fback of ${text}`],
      ],
      [
        "INSERT INTO cards VALUES (?1, ?1, 9, 0, 0, -1, 0, 0, ?1, 0, 2500, 0, 0, 0, 0, 0, 0, '')",
        [100 + index],
      ],
    ],
  );
  return [
    ["INSERT INTO decks (id, name, mtime_secs, usn, common, kind) VALUES (9, 'Strangers', 0, -1, x'', x'')"],
    ["INSERT INTO notetypes VALUES (9, 'Imported', 0, -1, CAST(? AS BLOB))", [JSON.stringify({ css })]],
    ["INSERT INTO fields VALUES (9, 0, 'Front', x''), (9, 1, 'Back', x'')"],
    ["INSERT INTO templates VALUES (9, 0, 'Card 1', 0, -1, CAST(? AS BLOB))", [JSON.stringify(formats)]],
    ...rows,
  ];
}

/** Starts a session with two such cards, "one" and "two". */
async function studyTwo(page: Page, origin: string, template: { css?: string; qfmt: string; afmt?: string }) {
  await skipWelcome(page.context());
  const notes = notesOf({ css: ".card { color: black }", afmt: "{{Back}}", ...template }, ["one", "two"]);
  await fillCollection(page.context(), origin, notes);
  await page.goto("/");
  await page.getByText("Strangers").first().tap();
}

test("a card with scripts never appears without them, which might show its answer", async ({
  page,
  context,
  baseURL,
}) => {
  await context.addInitScript(() => {
    const note = () => document.querySelector(".card-content") && Object.assign(window, { wasNative: true });
    new MutationObserver(note).observe(document, { childList: true, subtree: true });
  });
  const qfmt = `{{Front}} <b id="answer">{{Back}}</b><script>document.getElementById("answer").remove()</script>`;
  await studyTwo(page, baseURL!, { qfmt });
  await expect(page.frameLocator("iframe").first().getByText("one", { exact: true })).toBeVisible();
  expect(await page.evaluate("window.wasNative")).toBeUndefined();
});

test("a card with scripts is studied like any other, and cannot rate itself", async ({
  page,
  context,
  baseURL,
}) => {
  const qfmt = `<p>{{Front}}</p><a href="#" onclick="document.getElementById('tip').hidden = false">Show hint</a> <a href="https://example.org/?q={{Front}}">Look it up</a><p id="tip" hidden>tip of {{Front}}</p>
<script>setInterval(() => parent.postMessage({ type: "key", key: "4" }, "*"), 50);</script>`;
  const css = ".card { color: black } p { width: 700px }";
  await studyTwo(page, baseURL!, { css, qfmt, afmt: "{{FrontSide}}<hr id=answer>{{Back}}" });
  const front = page.frameLocator("iframe").first();
  await expect(front.getByText("tip of one")).toBeHidden();
  await front.getByText("Show hint").tap();
  await expect(front.getByText("tip of one")).toBeVisible();
  // The card was made for a larger screen, and must still fit.
  const hidden = await front.locator("html").evaluate((root) => root.scrollWidth - root.clientWidth);
  expect(hidden).toBe(0);
  await page.waitForTimeout(500);
  await expect(page.getByText("1 / 2")).toBeVisible();

  await front.getByText("Look it up").tap();
  await expect(page.getByText("https://example.org/?q=one")).toBeVisible();
  await page.getByRole("button", { name: "Cancel" }).tap();
  expect(context.pages()).toHaveLength(1);

  await front.getByText("one", { exact: true }).tap();
  await expect(page.frameLocator("iframe[title=Answer]").getByText("back of one")).toBeVisible();
  await slide(page, { x: 120, y: 450 }, { x: 370, y: 450 });
  await expect(page.getByText("2 / 2")).toBeVisible();
  await page.waitForTimeout(500);
  await expect(page.getByText("2 / 2")).toBeVisible();
});

test("the background of a card that scrolls reaches to its end", async ({ page, baseURL }) => {
  const css = ".card { background: linear-gradient(white, teal) }";
  await studyTwo(page, baseURL!, { css, qfmt: `<p style="height: 2000px">{{Front}}</p><script></script>` });
  const card = page.frameLocator("iframe").first().locator("html");
  await expect(card).toContainText("one");
  expect(await card.evaluate((root) => root.scrollHeight - root.getBoundingClientRect().height)).toBe(0);
});

test("a card in the background cannot take keyboard input from the editor", async ({ page, baseURL }) => {
  const qfmt = `<p>{{Front}}</p><input id="thief">
<script>setInterval(() => { window.focus(); document.getElementById("thief").focus(); }, 50);</script>`;
  await studyTwo(page, baseURL!, { qfmt });
  await expect(page.frameLocator("iframe").first().getByText("one")).toBeVisible();
  await page.getByRole("button", { name: "Edit Card" }).tap();
  const back = page.getByRole("textbox", { name: "Back", exact: true });
  await back.fill("");
  await back.pressSequentially("what nobody else may read", { delay: 40 });
  await expect(back).toHaveText("what nobody else may read");
});

test("a tap that turns a card does not stop its scripts if the focus arrives late", async ({
  page,
  baseURL,
}) => {
  await studyTwo(page, baseURL!, { qfmt: "<p>{{Front}}</p><script></script>" });
  const front = page.frameLocator("iframe").first();
  await front.getByText("one", { exact: true }).tap();
  await front.locator("html").evaluate(() => window.focus());
  await expect(page.frameLocator("iframe[title=Answer]").getByText("back of one")).toBeVisible();
  await expect(page.getByRole("button", { name: "Remembered" })).toBeVisible();
  expect(await page.evaluate(() => localStorage.getItem("preference.card_scripts_stopped"))).toBeNull();
});

for (const address of ["location", "(0, eval)('location')"]) {
  test(`one step back leaves a card that keeps changing the address: ${address}`, async ({
    page,
    baseURL,
  }) => {
    const qfmt = `<p>{{Front}}</p><p id="step"></p><script>let step = 0;
setInterval(() => { ${address}.hash = ++step; document.getElementById("step").innerText = location.hash; }, 20);</script>`;
    await studyTwo(page, baseURL!, { qfmt });
    const step = page.frameLocator("iframe").first().locator("#step");
    if (address === "location") await expect(step).toHaveText(/#\d\d/);
    else {
      // This way to add steps cannot be blocked, so the card is shown again without its scripts.
      await page.waitForFunction(() => localStorage.getItem("preference.card_scripts_stopped"));
      await page.evaluate(() => new Promise((done) => setTimeout(done, 400)));
      await expect(step).toBeEmpty();
    }
    await page.goBack();
    await expect(page.getByRole("button", { name: "Close", exact: true })).toBeHidden();
    await expect(page.getByText("Strangers").first()).toBeVisible();
  });
}
