import { type BrowserContext, expect, type Page, test } from "@playwright/test";
import { fillCollection, type Statements } from "./fillCollection";
import { skipWelcome } from "./skipWelcome";
import { toneFile } from "./toneFile";

/** Each sound has a length of its own, by which the test recognizes it. */
const lengths = new Map<string, number>();
const lengthOf = (name: string) => {
  if (!lengths.has(name)) lengths.set(name, 0.2 + lengths.size / 100);
  return lengths.get(name)!;
};

const template = { qfmt: "{{Word}}{{Sound}}{{Picture}}", afmt: "{{FrontSide}}<hr id=answer>{{Meaning}}" };
const picture =
  '<img src="data:image/svg+xml,<svg xmlns=%22http://www.w3.org/2000/svg%22 viewBox=%220 0 9 9%22/>">';

/** Ten cards: the first has words and a sound, the second has only a picture before its answer. */
const cards = [
  ["la maison", "[sound:maison.wav]", picture, "the house"],
  ["", "", picture, "the cat"],
  ...["l’arbre", "le pain", "l’eau", "la mer", "le ciel", "la nuit", "le jour", "la fin"].map(
    (word, index) => [word, "", "", `meaning ${index + 3}`],
  ),
] as const;

const deck: Statements = [
  ["INSERT INTO decks (id, name, mtime_secs, usn, common, kind) VALUES (9, 'French', 0, -1, x'', x'')"],
  ["INSERT INTO notetypes VALUES (9, 'French', 0, -1, CAST('{}' AS BLOB))"],
  [
    "INSERT INTO fields VALUES (9, 0, 'Word', x''), (9, 1, 'Sound', x''), (9, 2, 'Picture', x''), (9, 3, 'Meaning', x'')",
  ],
  ["INSERT INTO templates VALUES (9, 0, 'Card 1', 0, -1, CAST(? AS BLOB))", [JSON.stringify(template)]],
  ...cards.flatMap(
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

interface Ears {
  /** The lengths of all sounds that were played, in order, without the silent ones. */
  heard: number[];
  sounding: Set<HTMLAudioElement>;
  mostAtOnce: number;
  players: Set<HTMLAudioElement>;
  lockScreen: Map<string, (details: { seekTime?: number }) => void>;
}

/** Records what the page plays, and the handlers for the buttons of the lock screen. */
async function listen(context: BrowserContext) {
  await skipWelcome(context);
  await context.addInitScript(() => {
    const ears: Ears = {
      heard: [],
      sounding: new Set(),
      mostAtOnce: 0,
      players: new Set(),
      lockScreen: new Map(),
    };
    Object.assign(window, { ears });
    const { play } = HTMLAudioElement.prototype;
    HTMLAudioElement.prototype.play = function () {
      const isNew = !ears.players.has(this);
      ears.players.add(this);
      // The looped sound is the silence that plays in the background.
      if (isNew && !this.loop) {
        this.addEventListener("playing", () => {
          if (this.duration < 0.8) ears.heard.push(this.duration);
          ears.sounding.add(this);
          ears.mostAtOnce = Math.max(ears.mostAtOnce, ears.sounding.size);
        });
        for (const event of ["pause", "emptied"])
          this.addEventListener(event, () => ears.sounding.delete(this));
      }
      return play.call(this);
    };
    navigator.mediaSession.setActionHandler = (action, run) => {
      if (run) ears.lockScreen.set(action, run as never);
      else ears.lockScreen.delete(action);
    };
  });
  await context.route("**/app/tts/synthesize", (route) => {
    const { text } = route.request().postDataJSON() as { text: string };
    return route.fulfill({
      json: { code: 0, message: "", data: { audio_url: `/spoken/${lengthOf(text)}.wav` } },
    });
  });
  await context.route("**/spoken/*.wav", (route) =>
    route.fulfill({
      contentType: "audio/wav",
      body: toneFile(Number(/([\d.]+)\.wav/.exec(route.request().url())![1])),
    }),
  );
}

async function putSound(page: Page, name: string) {
  const bytes = [...toneFile(lengthOf(name))];
  await page.evaluate(
    async ({ name, bytes }) => {
      const root = await navigator.storage.getDirectory();
      const folder = await root.getDirectoryHandle("collection.media", { create: true });
      const file = await (await folder.getFileHandle(name, { create: true })).createWritable();
      await file.write(new Uint8Array(bytes));
      await file.close();
    },
    { name, bytes },
  );
}

const ears = <Result>(page: Page, ask: (ears: Ears) => Result) =>
  page.evaluate(`(${ask})(window.ears)`) as Promise<Result>;

/** The names of all sounds that were played, in order. */
async function heard(page: Page): Promise<string[]> {
  const names = new Map([...lengths].map(([name, length]) => [length.toFixed(2), name]));
  return (await ears(page, ({ heard }) => heard)).map((length) => names.get(length.toFixed(2)) ?? "?");
}

const isSounding = (page: Page) => ears(page, ({ sounding }) => sounding.size > 0);

const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true });

test("a deck is played card by card, controlled on the page and from the lock screen", async ({
  page,
  context,
  baseURL,
}) => {
  await listen(context);
  await fillCollection(context, baseURL!, deck);
  await page.goto("/");
  await putSound(page, "maison.wav");
  await button(page, "Library").tap();
  await page.getByRole("button", { name: /^French Deck/ }).tap();
  await button(page, "Listen to Cards").tap();

  // Each card plays to its end, and then the next one. The second has nothing to play on its front. Every
  // sound gets a timeout of its own.
  for (const [index, name] of ["la maison", "maison.wav", "the house", "the cat"].entries())
    await expect.poll(async () => (await heard(page))[index]).toBe(name);
  await expect(page.getByText("Card 3 of 10")).toBeVisible();
  await expect.poll(async () => (await heard(page))[4]).toBe("l’arbre");

  // The button is animated during playback, so it never stands still.
  await button(page, "Pause").tap({ force: true });
  const count = (await heard(page)).length;
  await page.waitForTimeout(2500);
  expect(await heard(page)).toHaveLength(count);
  await button(page, "Play").tap();
  await expect.poll(async () => (await heard(page)).length).toBeGreaterThan(count);

  await button(page, "Play in order").tap();
  await button(page, "Repeat all").tap();
  await expect(button(page, "Repeat one card")).toBeVisible();
  await button(page, "Playlist").tap();
  await page.getByRole("button", { name: "la fin" }).tap();
  await page.goBack();
  await expect(page.getByText("Card 10 of 10")).toBeVisible();
  await expect.poll(async () => (await heard(page)).filter((name) => name === "la fin").length).toBe(2);
  // The list ends after the last card.
  await button(page, "Next card").tap();
  await expect(page.getByText("Card 1 of 10")).toBeVisible();
  await expect(button(page, "Play")).toBeVisible();
  expect(await isSounding(page)).toBe(false);
  const position = page.getByRole("slider");
  await position.press("End");
  await expect(position).not.toHaveValue("0");
  await position.press("Home");
  await expect(position).toHaveValue("0");

  // The buttons of the lock screen.
  const press = (key: string) =>
    page.evaluate((key) => (window as unknown as { ears: Ears }).ears.lockScreen.get(key)!({}), key);
  const shown = () =>
    page.evaluate(() => [navigator.mediaSession.playbackState, navigator.mediaSession.metadata?.title]);
  await press("play");
  await expect.poll(shown).toEqual(["playing", "la maison"]);
  await press("previoustrack");
  await expect.poll(shown).toEqual(["playing", "la fin"]);
  await press("pause");
  await expect.poll(shown).toEqual(["paused", "la fin"]);
  await press("nexttrack");
  await press("nexttrack");
  await expect(page.getByText("Card 2 of 10")).toBeVisible();

  // During a call, the phone pauses all sounds, and resumes them afterwards.
  await expect.poll(() => isSounding(page)).toBe(true);
  await ears(page, ({ players }) => {
    for (const audio of players) audio.pause();
  });
  await expect(button(page, "Play")).toBeVisible();
  const beforeCall = (await heard(page)).length;
  await page.waitForTimeout(1500);
  expect(await heard(page)).toHaveLength(beforeCall);
  await ears(page, ({ players }) => {
    for (const audio of players) if (audio.loop) void audio.play();
  });
  await expect(button(page, "Pause")).toBeVisible();
  await expect.poll(async () => (await heard(page)).length).toBeGreaterThan(beforeCall);
  expect(await ears(page, ({ mostAtOnce }) => mostAtOnce)).toBe(1);
});

test("the player stays available on every page, and covers no controls", async ({
  page,
  context,
  baseURL,
}) => {
  await listen(context);
  await fillCollection(context, baseURL!, deck);
  await page.goto("/");
  const player = page.getByRole("region", { name: "Listen", exact: true });
  /** The player does not cover controls at the bottom of a page. */
  const expectFree = async (name: string) => {
    await expect(player).toBeVisible();
    await button(page, name).tap({ trial: true });
    const control = (await button(page, name).boundingBox())!;
    expect(control.y + control.height).toBeLessThanOrEqual((await player.boundingBox())!.y);
  };
  await button(page, "Library").tap();
  await page.getByRole("button", { name: /^French Deck/ }).tap();

  // Opening a card does not play it.
  await page.getByRole("button", { name: "le pain" }).tap();
  await expect(button(page, "Listen to this card")).toBeVisible();
  await page.waitForTimeout(500);
  await expect(player).toBeHidden();
  await button(page, "Listen to this card").tap();
  await expect(player).toContainText("le pain");
  await expect.poll(() => heard(page)).toEqual(["le pain", "meaning 4"]);
  // On a small phone, the player lifts the floating button, but not onto the card's own buttons.
  const size = page.viewportSize()!;
  await page.setViewportSize({ width: 360, height: 640 });
  const next = (await page.getByRole("main").getByRole("button", { name: "Next card" }).boundingBox())!;
  const floating = (await button(page, "AI Card Expansion").boundingBox())!;
  expect(next.y + next.height).toBeLessThanOrEqual(floating.y);
  await page.setViewportSize(size);

  await page.goBack();
  await expectFree("Start Learning");
  await button(page, "Start Learning").tap();
  // Waits until the page has opened, since it ignores taps before that.
  await button(page, "Audio Playback").click({ trial: true });
  await button(page, "Audio Playback").tap();
  await expect(page.getByText(/^Card 1 of \d/)).toBeVisible();
  await expect(player).toBeHidden();
  await page.goBack();
  await expectFree("Show Answer");
  // The studied card does not play its own sound while the player is running.
  await expect(player.getByRole("button", { name: "Pause" })).toBeVisible();
  await page.goBack();
  await page.goBack();
  await expectFree("Library");
  await button(page, "Me").tap();
  await expectFree("Me");
  await player.getByRole("button", { name: "Stop listening" }).tap();
  await expect(player).toBeHidden();
  await expect(page.getByRole("heading", { name: "Me", exact: true })).toBeFocused();
  await expect.poll(() => isSounding(page)).toBe(false);
  // The play key of headphones would resume any sound that is still loaded.
  expect(await ears(page, ({ players }) => [...players].map((audio) => audio.readyState))).toEqual([0, 0]);
});

test("keys of the headphones open no second dialog about missing gems", async ({
  page,
  context,
  baseURL,
}) => {
  await listen(context);
  await context.addInitScript(() => {
    localStorage.setItem("preference.energy_profile_local_cache", JSON.stringify('{"total_gems":0}'));
    localStorage.setItem(
      "preference.energy_profile_reset_date",
      JSON.stringify(new Date().toLocaleDateString("sv")),
    );
  });
  await fillCollection(context, baseURL!, deck);
  await page.goto("/");
  await expect(button(page, "0 gems")).toBeVisible();
  await button(page, "Library").tap();
  await page.getByRole("button", { name: /^French Deck/ }).tap();
  await button(page, "Listen to Cards").tap();
  await expect(button(page, "Not Now")).toBeVisible();
  for (const title of ["French", "l’arbre"]) {
    await page.evaluate(() => (window as unknown as { ears: Ears }).ears.lockScreen.get("nexttrack")!({}));
    await expect
      .poll(() =>
        page.evaluate(() => [navigator.mediaSession.playbackState, navigator.mediaSession.metadata?.title]),
      )
      .toEqual(["paused", title]);
  }
  await button(page, "Not Now").tap();
  await expect(page.getByRole("dialog")).toBeHidden();
});
