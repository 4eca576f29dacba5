import { expect, type Page, test } from "@playwright/test";
import { fillCollection, type Statements } from "./fillCollection";
import { toneFile } from "./toneFile";

const template = {
  qfmt: "{{Front}} {{tts en_US:Front}}",
  afmt: "{{FrontSide}}<hr id=answer>{{Back}} {{tts en_US:Back}}",
};

const deck: Statements = [
  ["INSERT INTO decks (id, name, mtime_secs, usn, common, kind) VALUES (9, 'Spoken', 0, -1, x'', x'')"],
  ["INSERT INTO notetypes VALUES (9, 'Spoken', 0, -1, CAST('{}' AS BLOB))"],
  ["INSERT INTO fields VALUES (9, 0, 'Front', x''), (9, 1, 'Back', x'')"],
  ["INSERT INTO templates VALUES (9, 0, 'Card 1', 0, -1, CAST(? AS BLOB))", [JSON.stringify(template)]],
  ...["one", "two"].flatMap(
    (text, index): Statements => [
      [
        "INSERT INTO notes VALUES (?1, 'spoken' || ?1, 9, 0, -1, '', ?2, 'a', 0, 0, '')",
        [100 + index, `${text}\u001fback of ${text}`],
      ],
      [
        "INSERT INTO cards VALUES (?1, ?1, 9, 0, 0, -1, 0, 0, ?1, 0, 2500, 0, 0, 0, 0, 0, 0, '')",
        [100 + index],
      ],
    ],
  ),
];

type Sounding = { sounding: Set<HTMLAudioElement> };

/** The lengths of all sounds that are playing, in seconds, since nobody hears a headless browser. */
const sounding = (page: Page) =>
  page.evaluate(() =>
    [...(window as unknown as Sounding).sounding].map(({ duration }) => Math.round(duration)),
  );

test.beforeEach(({ context }) =>
  context.addInitScript(() => {
    localStorage.setItem("preference.has_completed_card_onboarding", "true");
    const sounding = new Set<HTMLAudioElement>();
    Object.assign(window, { sounding });
    const { play } = HTMLAudioElement.prototype;
    HTMLAudioElement.prototype.play = function () {
      this.addEventListener("playing", () => sounding.add(this));
      for (const event of ["pause", "emptied"]) this.addEventListener(event, () => sounding.delete(this));
      return play.call(this);
    };
  }),
);

test("a card is read aloud when it appears and stops when it is answered, and the next one is preloaded", async ({
  page,
  context,
  baseURL,
}) => {
  /** Every text has a sound of its own length. */
  const lengths: Record<string, number> = { one: 31, "back of one": 32, two: 33, "back of two": 34 };
  const requestedTexts: string[] = [];
  await context.route("**/app/tts/synthesize", async (route) => {
    const { text } = route.request().postDataJSON() as { text: string };
    requestedTexts.push(text);
    await route.fulfill({
      json: { code: 0, message: "", data: { audio_url: `/spoken/${lengths[text]}.wav` } },
    });
  });
  await context.route("**/spoken/*.wav", (route) =>
    route.fulfill({
      contentType: "audio/wav",
      body: toneFile(Number(/(\d+)\.wav/.exec(route.request().url())![1])),
    }),
  );

  await fillCollection(context, baseURL!, deck);
  await page.goto("/");
  await page.getByText("Spoken").first().tap();
  await expect.poll(() => sounding(page)).toEqual([31]);
  await expect.poll(() => requestedTexts.toSorted()).toEqual(["back of one", "one", "two"]);

  await page.getByRole("button", { name: "Show Answer" }).tap();
  await expect.poll(() => sounding(page)).toEqual([31]);
  // The question plays first, as the template wants it. A tap on the answer's own button replaces it.
  await page.getByRole("button", { name: "Read aloud: back of one" }).tap();
  await expect.poll(() => sounding(page)).toEqual([32]);

  await context.setOffline(true);
  await page.getByRole("button", { name: "Remembered" }).tap();
  await expect(page.getByText("2 / 2")).toBeVisible();
  await expect.poll(() => sounding(page)).toEqual([33]);
});

test("without the server's voices, the phone reads the card, and stops when it is answered", async ({
  page,
  context,
  baseURL,
}) => {
  // Headless browsers have no voices. This fake one speaks until it is cancelled.
  await context.addInitScript(() => {
    const speechLog: string[] = [];
    const voice = {
      getVoices: () => [{ lang: "en-US" }],
      speaking: false,
      speak({ text, lang }: SpeechSynthesisUtterance) {
        speechLog.push(`${lang} ${text}`);
        this.speaking = true;
      },
      cancel() {
        speechLog.push("silence");
        this.speaking = false;
      },
    };
    Object.defineProperty(window, "speechSynthesis", { value: voice });
    Object.assign(window, { speechLog });
  });
  await context.route("**/app/tts/**", (route) => route.abort());
  await fillCollection(context, baseURL!, deck);
  await page.goto("/");
  await page.getByText("Spoken").first().tap();
  const readSpeechLog = () => page.evaluate(() => (window as unknown as { speechLog: string[] }).speechLog);
  await expect.poll(readSpeechLog).toEqual(["en-US one"]);
  await page.getByRole("button", { name: "Remembered" }).tap();
  await expect.poll(readSpeechLog).toEqual(["en-US one", "silence", "en-US two"]);
});

test("a learner previews a voice before choosing it, and clears the cache", async ({ page }) => {
  const openSettings = async () => {
    await page.goto("/");
    await page.getByRole("button", { name: "Me", exact: true }).tap();
    await page.getByRole("button", { name: "Settings", exact: true }).tap();
  };
  await openSettings();
  await page.getByText("Text to Speech").tap();
  const amy = page.getByRole("listitem").filter({ hasText: "Amy" });
  await amy.getByRole("button", { name: "Preview voice" }).tap();
  await expect.poll(() => sounding(page)).toHaveLength(1);
  await expect(amy.getByRole("button", { name: "Preview voice" })).toBeVisible();
  await page.getByRole("button", { name: "Clear" }).tap();
  await expect(page.getByText("Local cache: 0 KB")).toBeVisible();
  await amy.getByRole("button", { name: "Amy" }).tap();

  await openSettings();
  await expect(page.getByRole("button", { name: /Text to Speech.*Amy/ })).toBeVisible();
});

test("a learner adds a text to a card that is read aloud", async ({ page, context }) => {
  const requestedVoices: string[] = [];
  await context.route("**/app/tts/synthesize", (route) => {
    requestedVoices.push((route.request().postDataJSON() as { voice: string }).voice);
    return route.fulfill({ json: { code: 0, message: "", data: { audio_url: "/lake.wav" } } });
  });
  await context.route("**/lake.wav", (route) =>
    route.fulfill({ contentType: "audio/wav", body: toneFile(31) }),
  );
  const button = (name: string) => page.getByRole("button", { name, exact: true });
  await page.goto("/");
  await button("Library").tap();
  await page.getByRole("radio", { name: "Cards" }).tap();
  await button("New Card").first().tap();
  const front = page.getByRole("textbox", { name: "Front", exact: true });
  await expect(front).toBeFocused();
  await page.keyboard.type("lake");
  await button("Speech").tap();
  const sheet = page.getByRole("dialog");
  await expect(sheet.getByRole("textbox")).toHaveValue("lake");
  await sheet.getByRole("textbox").fill("a deep lake");

  // Neither the server nor this phone has a Japanese voice.
  await button("Japanese (JP)").tap();
  await button("Preview voice").tap();
  await expect(sheet.getByRole("alert")).toBeVisible();
  await expect(button("Preview voice")).toBeVisible();
  await button("English (US)").tap();
  await button("Voices and Engine").tap();
  await page.getByRole("listitem").filter({ hasText: "Jack" }).getByRole("button").first().tap();
  await button("Close").tap();
  await expect(button("Close")).toBeHidden();
  await button("Preview voice").tap();
  await expect.poll(() => sounding(page)).toEqual([31]);
  expect(requestedVoices).toEqual(["en-US-male"]);
  await button("Confirm").tap();
  await expect.poll(() => sounding(page)).toEqual([]);
  await button("Edit what is read aloud: a deep lake").tap();
  await sheet.getByRole("textbox").fill("a deep blue lake");
  await button("Confirm").tap();
  await expect(front).toContainText(/^lake.*a deep blue lake/);

  await button("Save").tap();
  await page.getByRole("radio", { name: "Decks" }).tap();
  await button("Start study").tap();
  // The card reads the text automatically, and has a button for it.
  await expect.poll(() => sounding(page)).toEqual([31]);
  await button("Stop").tap();
  await expect(button("Read aloud: a deep blue lake").first()).toBeVisible();
  expect(await sounding(page)).toEqual([]);
});
