import { writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, type Page, test } from "@playwright/test";
import { skipWelcome } from "./skipWelcome";
import { speakFrom } from "./speakFrom";
import { standing } from "./standing";
import { tapTwice } from "./tapTwice";
import { toneFile } from "./toneFile";

const microphone = join(tmpdir(), "quorvale-microphone.wav");

test.use(speakFrom(microphone));

test.beforeAll(() => writeFileSync(microphone, toneFile(2)));

const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true });

/** Returns the seconds of a text such as "Length: 00:03.7". */
async function lengthOf(page: Page): Promise<number> {
  const text = await page.getByText(/^Length: \d/).innerText();
  const [, minutes, seconds] = /(\d+):([\d.]+)/.exec(text)!;
  return 60 * Number(minutes) + Number(seconds);
}

test("a word is recorded, trimmed, saved and played on the card", async ({ page }) => {
  await skipWelcome(page);
  await page.addInitScript(() => {
    // Records the lengths of all sounds that the page plays, since nobody hears a headless browser.
    const played: number[] = [];
    Object.assign(window, { played });
    const { play } = HTMLAudioElement.prototype;
    HTMLAudioElement.prototype.play = function () {
      this.addEventListener("ended", () => played.push(this.duration));
      return play.call(this);
    };
  });
  await page.goto("/");
  await button(page, "Library").click();
  await page.getByRole("radio", { name: "Cards" }).click();
  await button(page, "New Card").first().click();
  await expect(page.getByRole("textbox", { name: "Front", exact: true })).toBeFocused();
  await page.keyboard.type("hello");

  await button(page, "Record").click();
  await expect(page.getByRole("timer")).toHaveText("00:03");
  const finish = await standing(button(page, "Finish"));
  // The second tap must not press "Save", which appears in the same place.
  await tapTwice(page, finish.centre, () => expect(page.getByText("Recorded")).toBeVisible());
  await button(page, "Trim").click();
  await expect(page.getByText(/^Length: 00:0[3-9]/)).toBeVisible();
  const whole = await lengthOf(page);
  for (let step = 0; step < 10; step++) await button(page, "+0.1s").first().click();
  await expect(page.getByText("00:01.0")).toBeVisible();
  await button(page, "Trim").click();

  await expect(page.getByRole("textbox", { name: "Front", exact: true })).toContainText("record_");
  // A click on the name of the sound puts the cursor behind it.
  await page.getByText(/^record_/).click();
  await page.keyboard.type(" world");
  // The sheet of the recording has a button of that name, too, until it has closed.
  await expect(button(page, "Save")).toHaveCount(1);
  await button(page, "Save").click();
  await page.getByRole("radio", { name: "Decks" }).click();
  await button(page, "Start study").click();
  await expect(page.getByText("hello world").first()).toBeVisible();
  // The card plays the recording automatically.
  await expect
    .poll(() => page.evaluate(() => (window as unknown as { played: number[] }).played))
    .toHaveLength(1);
  const [playedLength] = await page.evaluate(() => (window as unknown as { played: number[] }).played);
  expect(Math.abs(playedLength! - (whole - 1))).toBeLessThan(0.1);
});
