import { readFileSync } from "node:fs";
import { expect, type Locator, type Page, test } from "@playwright/test";
import { chooseType } from "./chooseType";
import { drawPicture } from "./drawPicture";
import { readNumbers } from "./fillCollection";
import { flick } from "./flick";
import { phoneKeyboard } from "./phoneKeyboard";
import { skipWelcome } from "./skipWelcome";
import { standing } from "./standing";
import { waitForDraft } from "./waitForDraft";

test.beforeEach(async ({ context }) => {
  await skipWelcome(context);
});

const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true });

const front = (page: Page) => page.getByRole("textbox", { name: "Front", exact: true });

async function openEditor(page: Page) {
  await page.goto("/");
  await button(page, "Library").click();
  await page.getByRole("radio", { name: "Cards" }).click();
  await button(page, "New Card").first().click();
  await expect(front(page)).toBeFocused();
}

/** Draws a map with the names of three towns, as large as a phone's photos. */
function drawMap(page: Page): Promise<Buffer> {
  return drawPicture(page, [
    ["Paris", 600, 600],
    ["Berlin", 2200, 900],
    ["Roma", 1400, 2300],
  ]);
}

async function pickFile(page: Page, opener: Locator, name: string, buffer: Buffer) {
  const chooser = page.waitForEvent("filechooser");
  await opener.click();
  await (await chooser).setFiles({ name, mimeType: "image/jpeg", buffer });
}

/** A stored picture, since not every machine has a Chinese font. */
const pageOfABook = readFileSync(new URL("pageOfABook.jpg", import.meta.url));

type Place = readonly [x: number, y: number];

/** Touches the picture, moves along these places, and lifts the finger. Each is a fraction of the picture. */
async function touch(page: Page, ...way: Place[]) {
  const canvas = page.getByTestId("occlusion-canvas");
  await standing(canvas);
  const picture = (await canvas.locator("img").boundingBox())!;
  const browser = await page.context().newCDPSession(page);
  for (const [index, [x, y]] of way.entries()) {
    const point = { x: picture.x + x * picture.width, y: picture.y + y * picture.height };
    const type = index === 0 ? "touchStart" : "touchMove";
    await browser.send("Input.dispatchTouchEvent", { type, touchPoints: [point] });
  }
  await browser.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [] });
  await browser.detach();
}

test("masks are drawn by touch, studied, and changed without affecting the other cards", async ({
  page,
  context,
  baseURL,
}) => {
  await openEditor(page);
  await chooseType(page, "Image Mask");
  await pickFile(page, button(page, "Gallery"), "map of [Europe].jpg", await drawMap(page));
  await expect(page.getByTestId("occlusion-canvas").locator("img")).toBeVisible();
  await touch(page, [0.12, 0.08], [0.2, 0.15], [0.36, 0.23]);
  await touch(page, [0.52, 0.18], [0.6, 0.25], [0.78, 0.33]);
  await touch(page, [0.33, 0.65], [0.4, 0.7], [0.55, 0.8]);
  await expect(page.getByRole("heading", { name: "Edit Masks (3)" })).toBeVisible();
  // A stroke near the edge is easily taken for the back gesture, even twice.
  await page.goBack();
  await expect(page.getByText("Discard your changes?")).toBeVisible();
  await page.goBack();
  await expect(page.getByText("Est. 3 cards generated")).toBeVisible();
  await button(page, "Save").click();
  await expect(page.getByText("Image mask card")).toHaveCount(3);

  // Only the part that the card asks for is covered.
  await page.getByRole("radio", { name: "Decks" }).click();
  await button(page, "Start study").click();
  const masks = page.getByRole("button", { name: /^Mask \d/ });
  await expect(masks).toHaveCount(1);
  for (const rating of ["4", "3"]) {
    await page.keyboard.press("Space");
    await expect(button(page, "Show Question")).toBeVisible();
    await page.keyboard.press(rating);
    await expect(button(page, "Show Question")).toBeHidden();
  }
  await page.close();
  const schedules = () =>
    readNumbers(context, baseURL!, "SELECT id, ord, type, queue, due, ivl, reps FROM cards ORDER BY ord");
  const before = await schedules();

  // Moves the first mask, deletes the third, and draws a new one.
  const again = await context.newPage();
  await again.goto("/");
  await button(again, "Library").click();
  await again.getByRole("radio", { name: "Cards" }).click();
  await button(again, "Image mask card").first().click();
  await button(again, "Edit").click();
  await again.getByText("Tap to enter fullscreen annotation").click();
  await expect(again.getByTestId("occlusion-canvas").locator("img")).toBeVisible();
  await touch(again, [0.2, 0.15], [0.3, 0.2], [0.25, 0.2]);
  await touch(again, [0.4, 0.7]);
  await button(again, "Delete").click();
  await again.getByRole("dialog").getByRole("button", { name: "Delete" }).click();
  await button(again, "Ellipse").click();
  await touch(again, [0.7, 0.7], [0.8, 0.8], [0.9, 0.9]);
  await button(again, "Done").click();
  await button(again, "Save").click();
  await expect(again.getByText("Card updated successfully!")).toBeVisible();
  await again.close();

  const columns = 7;
  const after = await schedules();
  expect(after.slice(0, 2 * columns)).toEqual(before.slice(0, 2 * columns));
  expect(after.slice(2 * columns).filter((_, index) => index % columns === 1)).toEqual([3]);
});

test("a tap right after a quick stroke selects the next tool", async ({ page }) => {
  await openEditor(page);
  await chooseType(page, "Image Mask");
  await pickFile(page, button(page, "Gallery"), "map.jpg", await drawMap(page));
  const { x, y } = await standing(page.getByTestId("occlusion-canvas").locator("img"));
  const ellipse = button(page, "Ellipse");
  const { centre } = await standing(ellipse);
  await flick(page, { x: x + 60, y: y + 60 }, { x: x + 200, y: y + 130 });
  await expect(page.getByRole("heading", { name: "Edit Masks (1)" })).toBeVisible();
  await page.touchscreen.tap(centre.x, centre.y);
  await expect(ellipse).toHaveAttribute("aria-pressed", "true");
});

test("an unfinished mask survives a killed app", async ({ page, context }) => {
  await openEditor(page);
  await chooseType(page, "Image Mask");
  await pickFile(page, button(page, "Gallery"), "map.jpg", await drawMap(page));
  await expect(page.getByTestId("occlusion-canvas").locator("img")).toBeVisible();
  await touch(page, [0.12, 0.08], [0.2, 0.15], [0.36, 0.23]);
  await expect(page.getByRole("heading", { name: "Edit Masks (1)" })).toBeVisible();
  await waitForDraft(page, "image-occlusion");
  await page.close({ runBeforeUnload: false });

  const again = await context.newPage();
  await again.goto("/");
  await button(again, "Library").click();
  await again.getByRole("radio", { name: "Cards" }).click();
  await button(again, "New Card").first().click();
  await expect(again.getByText("Est. 1 card generated")).toBeVisible();
});

test("a photo is inserted at the cursor", async ({ page }) => {
  await openEditor(page);
  await page.keyboard.type("before after");
  for (let step = 0; step < 5; step++) await page.keyboard.press("ArrowLeft");
  await button(page, "Image").click();
  await pickFile(page, button(page, "Choose from the album"), "map.jpg", await drawMap(page));
  await button(page, "Use Photo").click();
  await expect(front(page).locator("img[src^=blob]")).toBeVisible();
  await page.keyboard.type("(map)");
  await expect(front(page)).toHaveText("before (map)after");
});

test("text can be typed behind a photo after the keyboard has deleted a word there", async ({ page }) => {
  await openEditor(page);
  await page.keyboard.type("where? ");
  await button(page, "Image").click();
  await pickFile(page, button(page, "Choose from the album"), "map.jpg", await drawMap(page));
  await button(page, "Use Photo").click();
  await expect(front(page).locator("img[src^=blob]")).toBeVisible();
  const keyboard = await phoneKeyboard(page);
  for (const word of ["lake", ""]) {
    await keyboard.compose(word);
    await expect(front(page)).toHaveText(`where? ${word}`);
  }
  await keyboard.commit("map");
  await expect(front(page)).toHaveText("where? map");
});

test("a photo in a draft survives a restart, and is deleted at the next one after the draft", async ({
  page,
}) => {
  await openEditor(page);
  await button(page, "Image").click();
  await pickFile(page, button(page, "Choose from the album"), "lake.jpg", await drawMap(page));
  await button(page, "Use Photo").click();
  const picture = front(page).locator("img[src^=blob]");
  await expect(picture).toBeVisible();
  await waitForDraft(page, "lake.jpg");

  const restart = async () => {
    await page.reload();
    await button(page, "Library").click();
    await page.getByRole("radio", { name: "Cards" }).click();
    await button(page, "New Card").first().click();
  };
  await restart();
  await expect(picture).toBeVisible();
  const files = () =>
    page.evaluate(async () => {
      const names: string[] = [];
      const root = await navigator.storage.getDirectory();
      for await (const name of (await root.getDirectoryHandle("collection.media")).keys()) names.push(name);
      return names;
    });
  expect(await files()).toEqual(["lake.jpg"]);
  await button(page, "Discard").click();
  await restart();
  await expect.poll(files).toEqual([]);
});

test("a file that is no photo is refused, and typed text stays", async ({ page }) => {
  await openEditor(page);
  await page.keyboard.type("typed");
  await button(page, "Image").click();
  await pickFile(page, button(page, "Choose from the album"), "film.jpg", Buffer.alloc(3_000_000, 7));
  await button(page, "Use Photo").click();
  await expect(page.getByText("This image cannot be opened")).toBeVisible();
  await button(page, "Retake").click();
  await button(page, "Close").click();
  await expect(front(page)).toHaveText("typed");
});

test("a full disk is reported, and typed text stays", async ({ page }) => {
  await openEditor(page);
  await page.keyboard.type("typed");
  await page.evaluate(() => {
    FileSystemWritableFileStream.prototype.write = () =>
      Promise.reject(new DOMException("No room", "QuotaExceededError"));
  });
  await button(page, "Image").click();
  await pickFile(page, button(page, "Choose from the album"), "lake.jpg", await drawMap(page));
  await button(page, "Use Photo").click();
  await expect(page.getByText("Free up some space and try again")).toBeVisible();
  await button(page, "Retake").click();
  await button(page, "Close").click();
  await expect(front(page)).toHaveText("typed");
});

test("a photo can be cut, and pasted into the next card", async ({ page }) => {
  await openEditor(page);
  await button(page, "Image").click();
  await pickFile(page, button(page, "Choose from the album"), "page.jpg", pageOfABook);
  await button(page, "Use Photo").click();
  await expect(button(page, "Enlarge the image")).toBeVisible();
  await front(page).press("ControlOrMeta+a");
  await page.keyboard.press("ControlOrMeta+x");
  await page.keyboard.type("words");
  await button(page, "Save & Continue").click();
  await expect(front(page)).toHaveText("");
  await page.keyboard.press("ControlOrMeta+v");
  await waitForDraft(page, "page.jpg");
  await openEditor(page);
  await expect(button(page, "Enlarge the image")).toBeVisible();

  // Also after the rest of its card is discarded.
  await front(page).press("ControlOrMeta+a");
  await page.keyboard.press("ControlOrMeta+x");
  await button(page, "Discard").click();
  await page.getByRole("dialog").getByRole("button", { name: "Discard" }).click();
  await expect(page.getByRole("dialog")).toBeHidden();
  await front(page).press("ControlOrMeta+v");
  await waitForDraft(page, "page.jpg");
  await openEditor(page);
  await expect(button(page, "Enlarge the image")).toBeVisible();
});

test("files for recognizing text that do not fit on a full phone leave the free space to the cards", async ({
  page,
  context,
  baseURL,
}) => {
  await openEditor(page);
  await button(page, "Image").click();
  await pickFile(page, button(page, "Choose from the album"), "page.jpg", pageOfABook);
  await button(page, "Extract Text").click();
  const { usage = 0 } = await page.evaluate(() => navigator.storage.estimate());
  const browser = await context.newCDPSession(page);
  // Only the first file fits.
  const quota = { origin: new URL(baseURL!).origin, quotaSize: usage + 16_000_000 };
  await browser.send("Storage.overrideQuotaForOrigin", quota);
  await button(page, "Download").click();
  await expect(page.getByText("Free up some space and try again")).toBeVisible();
  expect(await page.evaluate(() => caches.has("text-recognition"))).toBe(false);
});

test("the download for recognizing text can be repeated after the study reminder has interrupted it", async ({
  page,
}) => {
  await openEditor(page);
  await button(page, "Image").click();
  await pickFile(page, button(page, "Choose from the album"), "page.jpg", pageOfABook);
  await button(page, "Extract Text").click();
  await page.route("**/assets/ch_PP-OCR*", () => {});
  await button(page, "Download").click();
  await page.evaluate(() =>
    navigator.serviceWorker.dispatchEvent(new MessageEvent("message", { data: "study" })),
  );
  await expect(page.getByText("No cards here yet")).toBeVisible();
  await page.goBack();
  await page.route("**/assets/ch_PP-OCR*", (route) => route.abort());
  await button(page, "Download").click();
  await expect(page.getByText("The download was interrupted")).toBeVisible();
});

test("text in a photo is recognized on the device, and can be selected", async ({ page }) => {
  const cachedFiles = () =>
    page.evaluate(async () => {
      const cache = await caches.open("text-recognition");
      return (await cache.keys()).map(({ url }) => new URL(url).pathname);
    });
  await openEditor(page);
  await page.evaluate(async () => {
    const cache = await caches.open("text-recognition");
    await cache.put("/assets/of-an-earlier-version.onnx", new Response("…"));
  });
  await button(page, "Image").click();
  await pickFile(page, button(page, "Choose from the album"), "page.jpg", pageOfABook);
  await button(page, "Extract Text").click();
  await expect(page.getByText("about 30 MB")).toBeVisible();
  await button(page, "Download").click();
  await page.getByRole("option", { name: "sugar", exact: true }).click({ timeout: 300_000 });
  await page.getByRole("option", { name: "光" }).click();
  // Small print.
  await page.getByRole("option", { name: "willows" }).click();
  await button(page, "Done (3)").click();
  await expect(front(page)).toContainText("sugar");
  expect(await cachedFiles()).toHaveLength(4);
  expect(await cachedFiles()).not.toContain("/assets/of-an-earlier-version.onnx");
});
