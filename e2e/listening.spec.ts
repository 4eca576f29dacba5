import { expect, type Page, test } from "@playwright/test";
import { fillCollection, type Statements } from "./fillCollection";
import { toneFile } from "./toneFile";

const template = { qfmt: "{{Front}}", afmt: "{{FrontSide}}<hr id=answer>{{Back}}" };
const words = [
  ["la maison", "the house"],
  ["le chat", "the cat"],
  ["l’arbre", "the tree"],
];

const deck: Statements = [
  ["INSERT INTO decks (id, name, mtime_secs, usn, common, kind) VALUES (9, 'French', 0, -1, x'', x'')"],
  ["INSERT INTO notetypes VALUES (9, 'French', 0, -1, CAST('{}' AS BLOB))"],
  ["INSERT INTO fields VALUES (9, 0, 'Front', x''), (9, 1, 'Back', x'')"],
  ["INSERT INTO templates VALUES (9, 0, 'Card 1', 0, -1, CAST(? AS BLOB))", [JSON.stringify(template)]],
  ...words.flatMap(
    (fields, index): Statements => [
      [
        "INSERT INTO notes VALUES (?1, 'french' || ?1, 9, 0, -1, '', ?2, 'a', 0, 0, '')",
        [100 + index, fields.join("\u001f")],
      ],
      [
        "INSERT INTO cards VALUES (?1, ?1, 9, 0, 0, -1, 0, 0, ?1, 0, 2500, 0, 0, 0, 0, 0, 0, '')",
        [100 + index],
      ],
    ],
  ),
];

/** How many sounds there are at the moment. */
const sounding = (page: Page) =>
  page.evaluate(() => (window as unknown as { sounding: Set<unknown> }).sounding.size);

const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true });

test("a deck is listened to, also while other pages are open", async ({ page, context, baseURL }) => {
  await context.addInitScript(() => {
    localStorage.setItem("preference.has_completed_card_onboarding", "true");
    const sounding = new Set<HTMLAudioElement>();
    Object.assign(window, { sounding });
    const { play } = HTMLAudioElement.prototype;
    HTMLAudioElement.prototype.play = function () {
      this.addEventListener("playing", () => sounding.add(this));
      this.addEventListener("pause", () => sounding.delete(this));
      return play.call(this);
    };
  });
  await context.route("**/app/tts/synthesize", (route) => {
    const { text } = route.request().postDataJSON() as { text: string };
    const seconds = text === "la maison" ? 1 : 30;
    return route.fulfill({ json: { code: 0, message: "", data: { audio_url: `/spoken/${seconds}.wav` } } });
  });
  await context.route("**/spoken/*.wav", (route) =>
    route.fulfill({
      contentType: "audio/wav",
      body: toneFile(Number(/(\d+)\.wav/.exec(route.request().url())![1])),
    }),
  );
  await fillCollection(context, baseURL!, deck);

  await page.goto("/");
  await button(page, "Library").tap();
  await page.getByText("French").first().tap();
  await button(page, "Listen to the cards").tap();
  await expect(page.getByRole("heading", { name: "Front · Reading" })).toBeVisible();
  // After the question and a pause comes the answer.
  await expect(page.getByRole("heading", { name: "Back · Answering" })).toBeVisible();
  await expect.poll(() => sounding(page)).toBe(1);

  // It breathes while it plays.
  await button(page, "Pause").tap({ force: true });
  await expect.poll(() => sounding(page)).toBe(0);
  await button(page, "Playlist").tap();
  await page.getByRole("button", { name: "le chat" }).tap();
  await page.goBack();
  await expect(page.getByText("Card 2 of 3")).toBeVisible();
  await expect.poll(() => sounding(page)).toBe(1);

  await page.goBack();
  const player = page.getByRole("region", { name: "Listen" });
  await expect(player).toContainText("le chat");
  const study = (await button(page, "Start Learning").boundingBox())!;
  expect(study.y + study.height).toBeLessThanOrEqual((await player.boundingBox())!.y);

  // As the lock screen and headphones do.
  expect(
    await page.evaluate(() => [navigator.mediaSession.playbackState, navigator.mediaSession.metadata?.title]),
  ).toEqual(["playing", "le chat"]);
  await page.goBack();
  await expect(player).toBeVisible();
  await player.getByRole("button", { name: "Stop listening" }).tap();
  await expect(player).toBeHidden();
  await expect.poll(() => sounding(page)).toBe(0);
});
