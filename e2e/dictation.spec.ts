import { execFileSync } from "node:child_process";
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, type Page, test } from "@playwright/test";
import { signUpForAi } from "./accounts";
import { speakFrom } from "./speakFrom";

import { standing } from "./standing";
import { startServer } from "./startServer";
import { tapTwice } from "./tapTwice";
import { writeTinyVoiceModel } from "./tinyVoiceModel";
import { toneFile } from "./toneFile";

const folder = mkdtempSync(join(tmpdir(), "dictation-"));
const microphone = join(folder, "microphone.wav");

test.use(speakFrom(microphone));
test.beforeAll(() => {
  // A Playwright worker may run this file again, after `afterAll` has deleted the folder.
  mkdirSync(folder, { recursive: true });
  writeFileSync(microphone, toneFile(6));
  for (const [kind, name] of [
    ["live", "Counting"],
    ["sentences", "Greeting"],
  ] as const) {
    const model = join(folder, `${kind}-en`);
    mkdirSync(model);
    writeTinyVoiceModel(model, kind);
    execFileSync(process.execPath, ["scripts/dictation.mjs", "add", model, name], {
      env: { ...process.env, DATA_FOLDER: folder },
    });
  }
});
test.afterAll(() => rmSync(folder, { recursive: true, force: true, maxRetries: 5 }));

const button = (page: Page, name: string | RegExp) => page.getByRole("button", { name, exact: true });

/** Dictates a sentence as soon as the fake recognizer listens. Returns the language that it expects. */
const say = async (page: Page, sentence: string): Promise<string> => {
  const language = await page.waitForFunction(
    (sentence) => (window as unknown as { hear(text: string): string | undefined }).hear(sentence),
    sentence,
  );
  return (await language.jsonValue())!;
};

test.beforeEach(({ context }) =>
  context.addInitScript(() => {
    localStorage.setItem("preference.has_completed_card_onboarding", "true");
    // Headless browsers have the API for speech recognition, but no service behind it. This fake one repeats
    // its interim results, as phones do.
    let current: ScriptedRecognition | undefined;
    class ScriptedRecognition extends EventTarget {
      lang = "";
      start() {
        this.tell("start");
        current = this;
      }
      stop() {
        current = undefined;
        setTimeout(() => this.tell("end"), (window as unknown as { msToEnd?: number }).msToEnd);
      }
      abort() {}
      tell(name: string, more = {}) {
        queueMicrotask(() => this.dispatchEvent(Object.assign(new Event(name), more)));
      }
    }
    Object.assign(window, {
      webkitSpeechRecognition: ScriptedRecognition,
      SpeechRecognition: ScriptedRecognition,
      hear(sentence: string) {
        if (!current) return undefined;
        const { lang } = current;
        const words = sentence.split(" ");
        const results = words.map((_, index) => [{ transcript: words.slice(0, index + 1).join(" ") }]);
        current.tell("result", { results });
        current.stop();
        return lang;
      },
    });
  }),
);

async function openEditor(page: Page, address = "/") {
  await page.goto(address);
  await button(page, "Library").tap();
  await page.getByRole("radio", { name: "Cards" }).tap();
  await button(page, "New Card").first().tap();
  const front = page.getByRole("textbox", { name: "Front", exact: true });
  await expect(front).toBeFocused();
  return front;
}

test("a card is dictated with the phone's speech recognition, with a pause and in two languages", async ({
  page,
}) => {
  const front = await openEditor(page);
  await page.keyboard.type("First:");
  await button(page, "Voice Input").tap();
  const sheet = page.getByRole("dialog");
  await expect(sheet.getByText("Your speech may be sent online")).toBeVisible();
  const agree = await standing(button(page, "OK, start dictation"));
  await tapTwice(page, agree.centre, () => expect(sheet.getByText("Listening")).toBeVisible());
  await say(page, "how are you");
  await expect(sheet.getByText("how are you")).toBeVisible();
  await say(page, "fine thanks");
  await button(page, "Pause").tap();
  await expect(sheet.getByRole("textbox")).toHaveValue("how are you fine thanks");
  await button(page, "Continue").tap();
  await expect(sheet.getByText("Listening")).toBeVisible();
  await say(page, "and you");

  await button(page, /English · phone/).tap();
  await button(page, /Chinese · phone/).tap();
  expect(await say(page, "很好")).toBe("zh-CN");
  await button(page, "Done, fill in").tap();
  await expect(front).toHaveText("First: how are you fine thanks and you很好");

  // For a moment after it gets the focus, the editor restores the caret's former position.
  await expect(async () => {
    await page.keyboard.press("Home");
    await page.waitForTimeout(50);
    expect(await page.evaluate(() => getSelection()?.anchorOffset)).toBe(0);
  }).toPass();
  await button(page, "Voice Input").tap();
  await say(page, "And");
  // A tap beside the sheet closes it.
  await page.touchscreen.tap(195, 60);
  await expect(front).toHaveText("And First: how are you fine thanks and you很好");

  // The phone closes the app in the middle of a sentence.
  await button(page, "Voice Input").tap();
  await say(page, "one more thing");
  await expect(sheet.getByText("one more thing")).toBeVisible();
  await openEditor(page);
  await button(page, "Voice Input").tap();
  await expect(sheet.getByText("one more thing")).toBeVisible();
});

test("a card that is saved right after a dictation has its text", async ({ page }) => {
  await openEditor(page);
  await page.keyboard.type("First:");
  await button(page, "Voice Input").tap();
  await button(page, "OK, start dictation").tap();
  await say(page, "how are you");
  await expect(page.getByText("Listening")).toBeVisible();
  // A slow phone still recognizes the last words when the learner closes the sheet.
  await page.evaluate(() => Object.assign(window, { msToEnd: 1500 }));
  await page.touchscreen.tap(195, 60);
  await expect(page.getByText("One moment")).toBeVisible();
  // An impatient second tap must not close it earlier.
  await page.touchscreen.tap(195, 60);
  await button(page, "Save").tap();
  await expect(page.getByRole("button", { name: "First: how are you" })).toBeVisible();
});

test("a dictation continues after the study reminder has opened today's cards over it", async ({ page }) => {
  const front = await openEditor(page);
  await button(page, "Voice Input").tap();
  await button(page, "OK, start dictation").tap();
  await say(page, "how are you");
  await page.evaluate(() =>
    navigator.serviceWorker.dispatchEvent(new MessageEvent("message", { data: "study" })),
  );
  await expect(page.getByText("No cards here yet")).toBeVisible();
  await page.goBack();
  await say(page, "fine thanks");
  await button(page, "Done, fill in").tap();
  await expect(front).toHaveText("how are you fine thanks");
});

test("holding the centre button dictates text for AI cards, which is kept until the login", async ({
  page,
}) => {
  await page.goto("/");
  const create = button(page, "Create");
  const holdCreate = async () => {
    const { x, y, width, height } = (await create.boundingBox())!;
    const finger = await page.context().newCDPSession(page);
    const touchPoints = [{ x: x + width / 2, y: y + height / 2 }];
    await finger.send("Input.dispatchTouchEvent", { type: "touchStart", touchPoints });
    await expect(page.getByRole("dialog")).toBeVisible();
    await finger.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [] });
  };
  await holdCreate();
  await button(page, "OK, start dictation").tap();
  await say(page, "The heart has four chambers");
  await button(page, "Done, fill in").tap();
  await button(page, "Cancel").tap();
  await expect(page.getByText("Your words are saved")).toBeVisible();

  await create.tap();
  await page.getByText("AI Cards", { exact: true }).tap();
  await signUpForAi(page);
  const text = page.getByRole("textbox", { name: /or speak/ });
  await expect(text).toHaveValue("The heart has four chambers");
  await button(page, "Voice Input").tap();
  await say(page, "Veins carry blood to it");
  await button(page, "Done, fill in").tap();
  await expect(text).toHaveValue("The heart has four chambers\nVeins carry blood to it");
});

test.describe("with a speech model from the server", () => {
  test.use({ serviceWorkers: "allow" });
  let server: Awaited<ReturnType<typeof startServer>>;
  test.beforeAll(async () => {
    server = await startServer(folder, { DATABASE_URL: "memory" });
  });
  test.afterAll(() => server.kill());

  test("a learner downloads it, and dictates without a network after a restart", async ({ page }) => {
    const front = await openEditor(page, server.address);
    await page.evaluate(() => navigator.serviceWorker.ready);
    await page.waitForFunction(() => navigator.serviceWorker.controller !== null);
    const sheet = page.getByRole("dialog");
    await button(page, "Voice Input").tap();
    await button(page, /English · phone/).tap();
    await sheet.getByRole("button", { name: /Counting/ }).tap();
    // The model turns each tone from the microphone into the next word.
    await expect(sheet.getByText(/^one two/)).toBeVisible();
    await button(page, "Pause").tap();
    await button(page, "Counting. Tap to change").tap();
    await sheet.getByRole("button", { name: /Greeting/ }).tap();
    await expect(sheet.getByText(/hello/)).toBeVisible();
    await button(page, "Pause").tap();
    const dictatedText = await sheet.getByRole("textbox").inputValue();
    await button(page, "Done, fill in").tap();
    expect(dictatedText).toMatch(/^one two( \w+)* hello/);
    await expect(front).toHaveText(dictatedText);

    server.kill();
    await openEditor(page, server.address);
    // From the draft.
    await expect(front).toHaveText(dictatedText);
    await button(page, "Voice Input").tap();
    await expect(sheet.getByText("hello")).toBeVisible();
    // The back gesture inserts the dictated text as well.
    await page.goBack();
    await expect(front).toContainText(`${dictatedText} hello`);
  });
});

test("an interrupted download continues, and one that cannot be used shows the reason", async ({
  page,
  context,
}) => {
  const content = readFileSync(join(folder, "dictation", "live-en.zip"));
  const about = JSON.parse(readFileSync(join(folder, "dictation", "live-en.json"), "utf8"));
  const requestedRanges: (string | undefined)[] = [];
  // Sends a part of the package, then drops the connection.
  const files = createServer(({ url, headers: { range } }, response) => {
    if (url === "/large")
      return response.writeHead(200, { "Access-Control-Allow-Origin": "*" }).end(Buffer.alloc(20_000_000));
    requestedRanges.push(range);
    const start = Number(/\d+/.exec(range ?? "0")![0]);
    response.writeHead(start ? 206 : 200, {
      "Access-Control-Allow-Origin": "*",
      "Content-Length": content.length - start,
    });
    if (start) response.end(content.subarray(start));
    else response.write(content.subarray(0, 700), () => setTimeout(() => response.destroy(), 1000));
  });
  await new Promise<void>((resolve) => files.listen(0, "127.0.0.1", resolve));
  const file_url = `http://127.0.0.1:${(files.address() as AddressInfo).port}/`;
  let digest = "00000000000000000000000000000000";
  let name = "";
  await context.route("**/app/stt/models", (route) => {
    const items = [{ ...about, file_url: file_url + name, file_md5: digest }];
    return route.fulfill({ json: { code: 0, message: "", data: { default_code: "live-en", items } } });
  });
  const origin = await context.newCDPSession(page);
  const leaveRoom = (quotaSize?: number) =>
    origin.send("Storage.overrideQuotaForOrigin", { origin: new URL(page.url()).origin, quotaSize });

  /** Partial downloads, which use disk space. */
  const left = () =>
    page.evaluate(async () => {
      const folder = await (await navigator.storage.getDirectory()).getDirectoryHandle("stt");
      return Array.fromAsync(folder.keys());
    });

  await page.goto("/");
  await button(page, "Me").tap();
  await button(page, "Settings").tap();
  await page.getByText("Speech Recognition").tap();
  const model = page.getByRole("listitem").filter({ hasText: "Counting" });
  await model.getByRole("button", { name: "Download" }).tap();
  await expect(page.getByText("package is corrupted")).toBeVisible();
  expect(requestedRanges).toEqual([undefined, "bytes=700-"]);

  digest = about.file_md5;
  name = "large";
  await button(page, "Check for updates").tap();
  const { usage = 0 } = await page.evaluate(() => navigator.storage.estimate());
  await leaveRoom(usage + 10_000_000);
  await model.getByRole("button", { name: "Download" }).tap();
  await expect(page.getByText("isn't enough storage")).toBeVisible();
  await expect.poll(left).toEqual([]);
  await leaveRoom();
  name = "";
  await button(page, "Check for updates").tap();

  await model.getByRole("button", { name: "Download" }).tap();
  await expect(model.getByText("The download will continue when it is back")).toBeVisible();
  await button(page, "Cancel download").tap();
  await expect.poll(left).toEqual([]);
  await model.getByRole("button", { name: "Download" }).tap();
  await expect(model.getByRole("button", { name: /^Counting/ })).toHaveAttribute("aria-pressed", "true");
  await model.getByRole("button", { name: "Delete local model" }).tap();
  await page.getByRole("dialog").getByRole("button", { name: "Delete" }).tap();
  await expect(model.getByRole("button", { name: "Download" })).toBeVisible();
  files.close();
});
