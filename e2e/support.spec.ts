import { execFile } from "node:child_process";
import { promisify } from "node:util";
import { type Browser, expect, type Page, type Route, test } from "@playwright/test";
import { signUp } from "./accounts";
import { skipWelcome } from "./skipWelcome";
import { slide } from "./slide";
import { standing } from "./standing";

const bell = (page: Page) => page.getByRole("button", { name: /^Messages/ });

async function openApp(page: Page) {
  await skipWelcome(page);
  await page.goto("/");
  await expect(bell(page)).toBeVisible();
}

async function openFeedback(page: Page) {
  await page.getByRole("button", { name: "Me", exact: true }).click();
  await page.getByRole("button", { name: "Feedback & Report" }).click();
}

/** Runs the operator's command-line tool. */
async function support(...args: string[]): Promise<string> {
  const { port } = new URL(test.info().project.use.baseURL!);
  const { stdout } = await promisify(execFile)(process.execPath, ["scripts/support.mjs", ...args], {
    env: { ...process.env, PORT: port },
  });
  return stdout;
}

async function answer(content: string, reply: string) {
  const list = await support("list");
  const id = list
    .split("\n")
    .find((line) => line.includes(content))!
    .split(" ")[0]!;
  await support("answer", id, reply);
  return id;
}

/** A photo like those of phones: 12 megapixels, rotated, and with the location in its metadata. */
async function photo(page: Page): Promise<Buffer> {
  const base64 = await page.evaluate(async () => {
    const canvas = new OffscreenCanvas(4000, 3000);
    const pen = canvas.getContext("2d")!;
    pen.fillStyle = "#7aa";
    pen.fillRect(0, 0, 4000, 3000);
    const bytes = new Uint8Array(await (await canvas.convertToBlob({ type: "image/jpeg" })).arrayBuffer());
    let text = "";
    for (const byte of bytes) text += String.fromCharCode(byte);
    return btoa(text);
  });
  const picture = Buffer.from(base64, "base64");
  const place = Buffer.from("GPS 39.9042 N 116.4074 E", "latin1");
  // The only entry is the orientation: a quarter turn to the right.
  const entry = [0x01, 0x12, 0, 3, 0, 0, 0, 1, 0, 6, 0, 0];
  const head = [0x4d, 0x4d, 0, 0x2a, 0, 0, 0, 8, 0, 1, ...entry, 0, 0, 0, 0];
  const exif = Buffer.concat([Buffer.from("Exif\0\0", "latin1"), Buffer.from(head), place]);
  const length = Buffer.alloc(2);
  length.writeUInt16BE(exif.length + 2);
  return Buffer.concat([
    picture.subarray(0, 2),
    Buffer.from([0xff, 0xe1]),
    length,
    exif,
    picture.subarray(2),
  ]);
}

test("a guest writes with a photo, is notified, reads the answer, replies and rates it", async ({ page }) => {
  const content = `Guest ${Date.now()}`;
  await openApp(page);
  await openFeedback(page);
  await page.getByRole("textbox", { name: "Description" }).fill(content);
  const choosing = page.waitForEvent("filechooser");
  await page.getByRole("button", { name: "Add Image" }).click();
  const file = { name: "IMG_1.jpg", mimeType: "image/jpeg", buffer: await photo(page) };
  await (await choosing).setFiles(file);
  await expect(page.getByRole("img", { name: "IMG_1.jpg" })).toBeVisible();
  await page.getByRole("button", { name: "Submit Feedback" }).click();
  await expect(page.getByText("Thank you for your feedback!")).toBeVisible();
  await expect(page.getByRole("button", { name: content })).toBeVisible();

  await answer(content, "Please try it again now.");
  await page.reload();
  await expect(bell(page)).toHaveAccessibleName("Messages, 1 unread");
  await bell(page).click();
  await expect(page.getByText("Support has replied to you")).toBeVisible();
  await page.getByRole("button", { name: "View Ticket" }).click();
  await expect(page.getByText("Please try it again now.").last()).toBeVisible();

  const picture = page.getByRole("img", { name: "Image" });
  await expect(picture).toBeVisible();
  const upload = await page.request.get((await picture.getAttribute("src"))!);
  expect((await upload.body()).length).toBeLessThan(file.buffer.length);
  expect((await upload.body()).toString("latin1")).not.toMatch(/Exif|GPS/);
  const size = await picture.evaluate((image: HTMLImageElement) => [image.naturalWidth, image.naturalHeight]);
  expect(size).toEqual([1536, 2048]);

  await page.getByRole("button", { name: "Resolved, Satisfied" }).click();
  await expect(page.getByText("Rated: Resolved / Satisfied")).toBeVisible();
  await page.getByRole("textbox").fill("It works, thank you");
  // The learner leaves the page by mistake.
  await page.goBack();
  await expect(page.getByRole("textbox")).toHaveCount(0);
  await page.getByRole("button", { name: "View Ticket" }).click();
  await expect(page.getByRole("textbox")).toHaveValue("It works, thank you");
  await page.getByRole("button", { name: "Send" }).click();
  await expect(page.getByText("Message sent")).toBeVisible();
  await expect(page.getByText("It works, thank you")).toBeVisible();
  expect(await support("list")).toContain(content);

  await page.getByRole("button", { name: "Back", exact: true }).last().click();
  await page.getByRole("button", { name: "Back", exact: true }).last().click();
  await expect(bell(page)).toHaveAccessibleName("Messages");
});

test("what is typed while a message is being sent stays in the field", async ({ page }) => {
  const content = `Quiet ${Date.now()}`;
  await openApp(page);
  await openFeedback(page);
  const field = page.getByRole("textbox", { name: "Description" });
  const typeDuring = async (path: string, send: string) => {
    const request = new Promise<Route>((resolve) => page.route(path, resolve, { times: 1 }));
    await page.getByRole("button", { name: send }).click();
    const route = await request;
    await page.getByRole("textbox").first().press("End");
    await page.keyboard.type(" On Mondays");
    await route.continue();
  };
  await field.fill(content);
  await typeDuring("**/feedback/submit", "Submit Feedback");
  await page.getByRole("button", { name: content }).click();
  await page.getByRole("textbox").fill("Please hurry.");
  await typeDuring("**/feedback/reply", "Send");
  await expect(page.getByText("Please hurry.", { exact: true })).toBeVisible();
  await expect(page.getByRole("textbox")).toHaveValue("On Mondays");
  await page.goBack();
  await page.getByRole("radio", { name: "Submit Feedback" }).click();
  await expect(field).toHaveValue("On Mondays");
});

test("a second tap sends a ticket no second time, even before the form has disappeared", async ({ page }) => {
  const requests: string[] = [];
  page.on("request", (request) => {
    if (request.url().endsWith("/feedback/submit")) requests.push(request.url());
  });
  await openApp(page);
  await openFeedback(page);
  await page.getByRole("textbox", { name: "Description" }).fill("Twice");
  const submit = page.getByRole("button", { name: "Submit Feedback" });
  await submit.evaluate((button) =>
    new MutationObserver(() => button.ariaBusy === "false" && (button as HTMLButtonElement).click()).observe(
      button,
      { attributeFilter: ["aria-busy"] },
    ),
  );
  await submit.click();
  await expect(page.getByRole("button", { name: "Twice" }).first()).toBeVisible();
  expect(requests).toHaveLength(1);
});

async function newPhone(browser: Browser) {
  const phone = await browser.newContext({
    serviceWorkers: "block",
    baseURL: test.info().project.use.baseURL,
  });
  return phone.newPage();
}

test("tickets are not visible on other phones", async ({ browser }) => {
  const content = `Secret ${Date.now()}`;
  const [first, second] = [await newPhone(browser), await newPhone(browser)];
  await openApp(first);
  await openFeedback(first);
  await first.getByLabel("Description").fill(content);
  await first.getByRole("button", { name: "Submit Feedback" }).click();
  await expect(first.getByRole("button", { name: content })).toBeVisible();
  await openApp(second);
  await openFeedback(second);
  await second.getByRole("radio", { name: "My Tickets" }).click();
  await expect(second.getByText("No feedback tickets yet")).toBeVisible();
});

test("messages disappear when another account signs in", async ({ page }) => {
  const content = `Mine ${Date.now()}`;
  await openApp(page);
  await page.getByRole("button", { name: "Me", exact: true }).click();
  await page.getByRole("button", { name: "Log in", exact: true }).click();
  await signUp(page);
  await page.getByRole("button", { name: "Feedback & Report" }).click();
  await page.getByRole("textbox", { name: "Description" }).fill(content);
  await page.getByRole("button", { name: "Submit Feedback" }).click();
  await expect(page.getByRole("button", { name: content })).toBeVisible();
  await answer(content, "For you alone");
  await page.getByRole("button", { name: "Back", exact: true }).click();
  await page.getByRole("button", { name: "Home", exact: true }).click();
  await bell(page).click();
  await expect(page.getByText("For you alone")).toBeVisible();

  const expired = { status: 401, json: { code: 401, message: "expired" } };
  await page.route("**/api/**", (route) => route.fulfill(expired));
  await page.getByRole("button", { name: "Mark all read" }).click();
  await expect(page.getByRole("button", { name: "Log In", exact: true })).toBeVisible();
  await page.unroute("**/api/**");
  await signUp(page);
  await expect(page.getByRole("heading", { name: "Notifications" })).toBeVisible();
  await expect(page.getByText("For you alone")).toBeHidden();
});

test("without a network, typed text is kept, and no message is marked as read", async ({ page }) => {
  const content = `Off ${Date.now()}`;
  await openApp(page);
  await openFeedback(page);
  const description = page.getByRole("textbox", { name: "Description" });
  await description.fill(content);
  // A finger moves the cursor through the text, and does not change the tab.
  const { centre } = await standing(description);
  await slide(page, centre, { ...centre, x: centre.x - 120 });
  await page.route("**/api/**", (route) => route.abort());
  await page.getByRole("button", { name: "Submit Feedback" }).click();
  await expect(page.getByText("Failed to submit: No connection to the server")).toBeVisible();
  await page.getByRole("button", { name: "Back", exact: true }).click();
  await page.getByRole("button", { name: "Feedback & Report" }).click();
  await expect(description).toHaveValue(content);
  await page.unroute("**/api/**");
  await page.getByRole("button", { name: "Submit Feedback" }).click();
  await expect(page.getByRole("button", { name: content })).toBeVisible();

  await answer(content, "We have read it");
  await page.reload();
  await bell(page).click();
  await expect(page.getByText("We have read it")).toBeVisible();
  await page.route("**/api/**", (route) => route.abort());
  await page.getByRole("button", { name: "Mark all read" }).click();
  await expect(page.getByText("This could not be marked as read")).toBeVisible();
  await expect(page.getByRole("img", { name: "Unread" })).toBeVisible();
  await page.getByRole("button", { name: "System", exact: true }).click();
  await expect(page.getByText("No connection to the server")).toBeVisible();
  await expect(page.getByText("We have read it")).toBeVisible();
  await page.unroute("**/api/**");
  await page.getByRole("button", { name: "Retry" }).click();
  await expect(page.getByText("We have read it")).toBeHidden();

  // A deleted message does not come back when the others are marked as read.
  await answer(content, "It is solved");
  await page.getByRole("button", { name: "All", exact: true }).click();
  const old = page.getByRole("article").filter({ hasText: "We have read it" });
  await old.getByRole("button", { name: "Delete" }).click();
  await page.getByRole("dialog").getByRole("button", { name: "Delete" }).click();
  await expect(old).toBeHidden();
  await page.getByRole("button", { name: "Mark all read" }).click();
  await expect(page.getByText("All marked as read")).toBeVisible();
  await expect(old).toBeHidden();
});
