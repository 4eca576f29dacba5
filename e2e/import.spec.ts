import { expect, type Page, test } from "@playwright/test";
import { buildPackage, type PackageParts } from "../src/features/import/read/buildPackage";
import { skipWelcome } from "./skipWelcome";
import { toneFile } from "./toneFile";

const picture = `<svg xmlns="http://www.w3.org/2000/svg" width="120" height="80"><rect width="120" height="80" fill="teal"/></svg>`;

const spanish: PackageParts = {
  layout: "newer",
  decks: { 1500: "Languages::Spanish" },
  notes: [
    { id: 11, guid: "casa", fields: ['<img src="casa.svg">la casa', "house"], cards: [{ did: 1500 }] },
    { id: 12, guid: "perro", fields: ["el perro", "dog"], cards: [{ did: 1500 }] },
  ],
  media: { "casa.svg": picture },
};

test.beforeEach(({ context }) => skipWelcome(context));

async function build(parts: PackageParts): Promise<Buffer> {
  return Buffer.from(await (await buildPackage(parts)).arrayBuffer());
}

async function openImport(page: Page) {
  await page.goto("/");
  await page.getByRole("button", { name: "Import Deck" }).click();
}

async function pick(page: Page, parts: PackageParts, name: string) {
  const choosing = page.waitForEvent("filechooser");
  await page.getByRole("button", { name: "Select Deck File" }).click();
  await (await choosing).setFiles({ name, mimeType: "application/octet-stream", buffer: await build(parts) });
}

/** Defines `openWithApp()` in the page, which does the same as opening this file with the installed app. */
function offerFile(page: Page, file: Buffer) {
  return page.addInitScript(
    (bytes) => {
      const getFile = async () => new File([new Uint8Array(bytes)], "Spanish.apkg");
      const setConsumer = (consumer: (launch: object) => void) =>
        Object.assign(window, { openWithApp: () => consumer({ files: [{ getFile }] }) });
      Object.defineProperty(window, "launchQueue", { value: { setConsumer } });
    },
    [...file],
  );
}

/** Lists the app's private files, except the collection and the disk space that is reserved for deletions. */
function filesOf(page: Page): Promise<string[]> {
  return page.evaluate(async () => {
    const found: string[] = [];
    const root = await navigator.storage.getDirectory();
    for await (const [name, entry] of root.entries()) {
      if (["collection", "spare.room"].includes(name)) continue;
      // At each start, the database briefly creates a file here to test the file system.
      if (entry.kind === "file") found.push(name);
      else
        for await (const file of (entry as FileSystemDirectoryHandle).keys()) found.push(`${name}/${file}`);
    }
    return found;
  });
}

/** Waits until only these files are left. The app may delete a folder while it is being listed, which throws. */
const expectFiles = (page: Page, files: readonly string[]) =>
  expect(async () => expect((await filesOf(page)).toSorted()).toEqual(files)).toPass({ timeout: 60_000 });

const widthsOfPictures = (page: Page) =>
  page
    .locator("img")
    .evaluateAll((images) => images.map((image) => (image as HTMLImageElement).naturalWidth));

test("a learner imports a package with its deck, cards and pictures", async ({ page }) => {
  await openImport(page);
  await pick(page, spanish, "Spanish.apkg");
  await expect(page.getByText("Languages • Spanish")).toBeVisible();
  await expect(page.getByText("Duplicate Strategy")).toBeHidden();
  await page.getByRole("button", { name: "Start Import" }).dblclick();
  await expect(page.getByText("Deck Package Imported Successfully")).toBeVisible();
  await page.getByRole("button", { name: "View Deck" }).click();
  await expect(page.getByText("el perro")).toBeVisible();
  await expect.poll(() => widthsOfPictures(page)).toContain(120);
});

test("a package that does not fit on the phone is not called damaged, and can be imported later", async ({
  page,
  context,
}) => {
  await openImport(page);
  const browser = await context.newCDPSession(page);
  const { origin } = new URL(page.url());
  const { usage } = await browser.send("Storage.getUsageAndQuota", { origin });
  await browser.send("Storage.overrideQuotaForOrigin", { origin, quotaSize: usage + 20_000 });
  await pick(page, spanish, "Spanish.apkg");
  await expect(page.getByText(/Storage seems to be full/)).toBeVisible();
  await browser.send("Storage.overrideQuotaForOrigin", { origin });
  await pick(page, spanish, "Spanish.apkg");
  await page.getByRole("button", { name: "Start Import" }).click();
  await page.getByRole("button", { name: "View Deck" }).click();
  await expect.poll(() => widthsOfPictures(page)).toContain(120);
});

test("pictures can be imported even if the list of earlier ones is damaged", async ({ page }) => {
  await page.goto("/icon-192.png");
  await page.evaluate(async () => {
    const root = await navigator.storage.getDirectory();
    const packs = await root.getDirectoryHandle("collection.packs", { create: true });
    for (const name of ["a.json", "a.media"]) await packs.getFileHandle(name, { create: true });
  });
  await openImport(page);
  await pick(page, spanish, "Spanish.apkg");
  await page.getByRole("button", { name: "Start Import" }).click();
  await page.getByRole("button", { name: "View Deck" }).click();
  await expect.poll(() => widthsOfPictures(page)).toContain(120);
});

test("importing a deck again applies its changes if the learner wants them", async ({ page }) => {
  await openImport(page);
  await pick(page, spanish, "Spanish.apkg");
  await page.getByRole("button", { name: "Start Import" }).click();
  await page.getByRole("button", { name: "Continue Import" }).click();
  const notes = [{ id: 12, guid: "perro", fields: ["el perro negro", "black dog"], cards: [{ did: 1500 }] }];
  await pick(page, { ...spanish, notes }, "Spanish.apkg");
  await page.getByText("Smart Merge").click();
  await page.getByRole("button", { name: "Start Import" }).click();
  await page.getByRole("button", { name: "View Deck" }).click();
  await expect(page.getByText("el perro negro")).toBeVisible();
  await expect(page.getByText("la casa")).toBeVisible();
});

test("an import continues when another package is opened, and leaves nothing behind when cancelled", async ({
  page,
}) => {
  await offerFile(page, await build(spanish));
  await openImport(page);
  const notes = Array.from({ length: 150_000 }, (_, id) => ({
    id: id + 1,
    guid: `${id}`,
    fields: [`word ${id}`, "x"],
  }));
  await pick(page, { notes, media: spanish.media }, "Large.apkg");
  await page.getByRole("button", { name: "Start Import" }).click();
  await expect(page.getByRole("progressbar")).not.toHaveAttribute("aria-valuenow", "0");
  await page.evaluate("openWithApp()");
  await expect(page.getByText("Another package is being imported")).toBeVisible();
  await page.getByRole("button", { name: "Cancel" }).click();
  await expect(page.getByRole("button", { name: "Select Deck File" })).toBeVisible();
  await page.getByRole("button", { name: "Back" }).click();
  await expect(page.getByText("Start with your first deck")).toBeVisible();
  await expectFiles(page, []);
});

test("the next start deletes the files of an import that was killed", async ({ page }) => {
  await page.goto("/icon-192.png");
  await page.evaluate(async () => {
    const root = await navigator.storage.getDirectory();
    const packs = await root.getDirectoryHandle("collection.packs", { create: true });
    for (const name of ["a.begun", "a.media", "a.json.new", "b.begun", "b.media", "c.media"])
      await packs.getFileHandle(name, { create: true });
    // Import "b" was killed at its last moment: its media are complete, but the cards that use them are not
    // stored. Import "c" has ended, so its media stay, even if the collection has lost their names.
    for (const [name, file] of Object.entries({ "b.json": "casa.jpg", "c.json": "perro.jpg" })) {
      const list = await (await packs.getFileHandle(name, { create: true })).createWritable();
      await list.write(JSON.stringify([[file, [0, 0]]]));
      await list.close();
    }
    const unpacked = await root.getDirectoryHandle("anki_import_a", { create: true });
    await unpacked.getFileHandle("package", { create: true });
  });
  expect(await filesOf(page)).toHaveLength(9);
  await page.goto("/");
  await expectFiles(page, ["collection.packs/c.json", "collection.packs/c.media"]);
});

test("the next start deletes the pictures of a deleted deck", async ({ page }) => {
  await openImport(page);
  await pick(page, spanish, "Spanish.apkg");
  await page.getByRole("button", { name: "Start Import" }).click();
  await page.getByRole("button", { name: "View Deck" }).click();
  await expect(page.getByText("el perro")).toBeVisible();
  await page.reload();
  await expect(page.getByRole("button", { name: "Library" })).toBeVisible();
  expect(await filesOf(page)).toHaveLength(2);
  await page.getByRole("button", { name: "Library" }).click();
  await page.getByRole("button", { name: "More for Languages" }).click();
  await page.getByRole("button", { name: "Delete Deck" }).click();
  await page.getByRole("button", { name: "Delete", exact: true }).click();
  await expect(page.getByText("Languages", { exact: true }).filter({ visible: true })).toHaveCount(0);
  await page.reload();
  await expectFiles(page, []);
});

test("a draft keeps a sound from a deck that is deleted later", async ({ page }) => {
  await openImport(page);
  const media = { "casa.wav": new Uint8Array(toneFile(1)) };
  await pick(page, { ...spanish, media }, "Spanish.apkg");
  await page.getByRole("button", { name: "Start Import" }).click();
  await page.getByRole("button", { name: "View Deck" }).click();
  await expect(page.getByText("el perro")).toBeVisible();
  await page.goto("/");
  await page.getByRole("button", { name: "Library" }).click();
  await page.getByRole("radio", { name: "Cards" }).click();
  await page.getByRole("button", { name: "New Card" }).click();
  await page.getByRole("button", { name: "Record", exact: true }).click();
  await page.getByRole("button", { name: "Choose an Audio File" }).click();
  await page.getByRole("button", { name: /^casa\.wav/ }).click();
  await page.getByRole("button", { name: "Use This File" }).click();
  await expect(page.getByRole("textbox", { name: "Front", exact: true })).toContainText("casa.wav");
  await page.getByRole("button", { name: "Back" }).click();
  await page.getByRole("radio", { name: "Decks" }).click();
  await page.getByRole("button", { name: "More for Languages" }).click();
  await page.getByRole("button", { name: "Delete Deck" }).click();
  await page.getByRole("button", { name: "Delete", exact: true }).click();
  await expect(page.getByText("Languages", { exact: true }).filter({ visible: true })).toHaveCount(0);
  await page.reload();
  await expectFiles(page, ["collection.media/casa.wav"]);
});

test.describe("installed", () => {
  test.use({ serviceWorkers: "allow" });

  test("a package can be opened from the phone's files, and from its share sheet", async ({ page }) => {
    const file = await build(spanish);
    await offerFile(page, file);
    await page.goto("/");
    await expect(page.getByRole("button", { name: "Import Deck" })).toBeVisible();
    await page.evaluate("openWithApp()");
    await expect(page.getByText("Confirm Import Details")).toBeVisible();

    // The service worker handles the share sheet from the next visit on.
    await page.evaluate(async () => {
      await navigator.serviceWorker.ready;
    });
    await page.reload();
    await page.waitForFunction(() => navigator.serviceWorker.controller !== null);
    await page.evaluate(
      (bytes) => {
        const form = document.createElement("form");
        Object.assign(form, { action: "./shared-package", method: "POST", enctype: "multipart/form-data" });
        const input = document.createElement("input");
        Object.assign(input, { type: "file", name: "package" });
        const data = new DataTransfer();
        data.items.add(new File([new Uint8Array(bytes)], "Spanisch für alle.apkg"));
        input.files = data.files;
        form.append(input);
        document.body.append(form);
        form.submit();
      },
      [...file],
    );
    await expect(page.getByText("Spanisch für alle.apkg")).toBeVisible();
    await page.getByRole("button", { name: "Read the package" }).click();
    await expect(page.getByText("Confirm Import Details")).toBeVisible();
    await expect(page.getByText("Languages • Spanish")).toBeVisible();
    expect(new URL(page.url()).search).toBe("");
  });
});
