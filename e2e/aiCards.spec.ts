import { expect, type Page, type Request, test } from "@playwright/test";
import { signUpForAi } from "./accounts";
import { drawPicture } from "./drawPicture";
import { phoneKeyboard } from "./phoneKeyboard";
import { skipWelcome } from "./skipWelcome";
import { standing } from "./standing";
import { tapTwice } from "./tapTwice";

const button = (page: Page, name: string | RegExp) => page.getByRole("button", { name, exact: true });
const generate = (page: Page) => button(page, /Smart Generate/);
const draft = (page: Page) => page.getByRole("article");

test.beforeEach(async ({ page }) => {
  await skipWelcome(page);
  await page.goto("/");
});

async function goToAiCards(page: Page) {
  await button(page, "Create").click();
  await page.getByText("AI Cards", { exact: true }).click();
}

const notes = `The heart has four chambers. The aorta is the largest artery. Veins carry blood to the heart.
Capillaries connect arteries and veins. The pulse is a wave of pressure.`;

test("typed text becomes cards that can be edited, deleted and saved", async ({ page }) => {
  await goToAiCards(page);
  await signUpForAi(page);
  await generate(page).click();
  await expect(page.getByText("Enter some text first")).toBeVisible();
  await page.getByRole("textbox").fill(notes);
  await generate(page).click();

  await expect(draft(page)).toHaveCount(5);
  await button(page, "Edit").nth(1).click();
  const text = page.getByRole("dialog").getByRole("textbox").first();
  await text.fill("The aorta is ");
  // Most phones compose each word until the next space.
  const keyboard = await phoneKeyboard(page);
  await keyboard.compose("wide");
  await page.getByRole("dialog").getByRole("button", { name: "Cloze" }).click();
  await expect(text.locator("[data-blank]")).toHaveText("wide");
  await page.getByRole("dialog").getByRole("button", { name: "Save" }).click();
  await expect(draft(page).nth(1)).toContainText("The aorta is wide");
  await button(page, "Delete").first().click();
  await button(page, "Undo").click();
  await expect(draft(page)).toHaveCount(5);
  await button(page, "Delete").nth(3).click();
  await page.getByRole("checkbox").nth(2).click();

  // The cards are still there after the phone has closed the app, and so is a text that was being typed.
  await button(page, "Edit").first().click();
  const field = page.getByRole("dialog").getByRole("textbox").first();
  await field.fill("The heart beats");
  await page.waitForFunction(() =>
    localStorage.getItem("preference.ai_card_draft_fields")?.includes("The heart beats"),
  );
  await page.reload();
  await goToAiCards(page);
  await expect(page.getByText("4 cards waiting to be saved")).toBeVisible();
  await button(page, "View").click();
  await button(page, "Edit").first().click();
  await expect(field).toHaveText("The heart beats");
  await page.getByRole("dialog").getByRole("button", { name: "Save" }).click();
  await button(page, "Save (3/4)").click();
  await expect(page.getByText("Imported 3 cards")).toBeVisible();
  await expect(draft(page)).toHaveCount(1);
  await page.getByRole("checkbox").click();
  await button(page, "Save (1/1)").click();

  await expect(button(page, "Create")).toBeVisible();
  await button(page, "Library").click();
  // The previous tab stays for a frame, and shows the same name.
  await expect(page.getByRole("radio", { name: "Cards" })).toBeVisible();
  await page
    .getByRole("button", { name: /Default/ })
    .first()
    .click();
  await expect(page.getByText("The aorta is")).toBeVisible();
});

test("cards arrive even if the app was closed during the request, and are charged once", async ({ page }) => {
  await goToAiCards(page);
  await signUpForAi(page);
  await expect(generate(page)).toBeVisible();
  await page.getByRole("textbox").fill(`${notes} [slow]`);
  await generate(page).click();
  await expect(button(page, "Cancel")).toBeVisible();
  await page.reload();
  await goToAiCards(page);
  await expect(page.getByText("5 cards waiting to be saved")).toBeVisible({ timeout: 60_000 });
  await expect(button(page, "8 gems")).toBeVisible();
});

test("cards that arrive while the learner writes on do not interrupt them", async ({ page }) => {
  await goToAiCards(page);
  await signUpForAi(page);
  const text = page.getByPlaceholder("Enter or paste");
  await text.fill(`${notes} [slow]`);
  await generate(page).tap();
  await expect(button(page, "Cancel")).toBeVisible();
  await text.fill("The next text");
  await expect(page.getByText("5 cards waiting to be saved")).toBeVisible();
  await expect(generate(page)).toBeVisible();
  await page.keyboard.type(" goes on");
  await expect(text).toHaveValue("The next text goes on");
});

test("a long document becomes cards chunk by chunk, and other accounts do not see it", async ({ page }) => {
  await goToAiCards(page);
  await signUpForAi(page);
  await page.getByPlaceholder("Enter or paste").fill("Seeds travel with the wind.");
  await page.getByRole("radio", { name: "Document" }).click();
  const chapter = "Leaves take in light. They give off oxygen. Roots drink water. Stems carry it up. ".repeat(
    18,
  );
  const chapters = Array.from({ length: 120 }, (_, index) => `# Chapter ${index + 1}\n\n${chapter}`);
  const pick = async (name: string, content: string) => {
    const chooser = page.waitForEvent("filechooser");
    await button(page, /Select Local Document|Reselect/)
      .first()
      .click();
    await (await chooser).setFiles({ name, mimeType: "", buffer: Buffer.from(content) });
  };
  await pick("plants.exe", "MZ");
  await expect(page.getByText("Choose a PDF, Word")).toBeVisible();
  await pick("plants.md", chapters.join("\n\n"));
  await expect(page.getByText("Ready · 120 chunks")).toBeVisible();
  await expect(page.getByText("Makes cards from 4 chunks and my text, leaves 116")).toBeVisible();
  await page.getByRole("checkbox", { name: "Add my text Seeds travel" }).click();
  await expect(page.getByText("Makes cards from 4 chunks, leaves 116")).toBeVisible();
  await page.getByRole("checkbox", { name: "Chapter 2" }).click();
  await page.reload();

  await goToAiCards(page);
  await page.getByRole("radio", { name: "Document" }).click();
  await expect(page.getByText("Selected 119/120 chunks")).toBeVisible();
  await button(page, /^Preview Cards/)
    .first()
    .click();
  await expect(page.getByRole("heading", { name: "Preview" })).toBeVisible();
  await expect(draft(page).first()).toBeVisible();
  await button(page, /^Save \(/).click();
  await expect(page.getByText("Selected 118/120 chunks")).toBeVisible();

  await page.goBack();
  await button(page, "Me").click();
  await button(page, /Account Profile$/).click();
  await button(page, "Log Out Current Account").click();
  await page.getByRole("dialog").getByRole("button", { name: "Log Out" }).click();
  await button(page, "Home").click();
  await goToAiCards(page);
  await signUpForAi(page);
  await page.getByRole("radio", { name: "Document" }).click();
  await expect(button(page, "Select Local Document")).toBeVisible();
});

test("a photo of a page becomes cards that are studied", async ({ page }) => {
  await goToAiCards(page);
  await signUpForAi(page);
  await page.getByRole("radio", { name: "Photo" }).click();
  const photo = await drawPicture(page, [["Light becomes sugar", 300, 600]], 200);
  const chooser = page.waitForEvent("filechooser");
  await button(page, "Import from Album").click();
  await (await chooser).setFiles({ name: "page.jpg", mimeType: "image/jpeg", buffer: photo });
  await button(page, "Download").click();
  await expect(page.getByRole("textbox")).toHaveValue(/becomes sugar/, { timeout: 300_000 });
  await generate(page).click();
  await button(page, /^Save \(/).click();
  await page.getByText("Today's Study Goal").click();
  await expect(page.getByText("1 / 3")).toBeVisible();
});

test("AI gives a card another template on all pages, and the original can be restored", async ({ page }) => {
  const designs: Request[] = [];
  page.on("request", (request) => {
    if (request.url().includes("beautify")) designs.push(request);
  });
  await goToAiCards(page);
  await signUpForAi(page);
  await page.getByPlaceholder("Enter or paste").fill(notes);
  await button(page, /^Scenario /).click();
  await page.getByRole("radio", { name: "Questions & Answers" }).click();
  await generate(page).click();
  await button(page, /^Save \(/).click();
  await page.getByText("Today's Study Goal").click();
  const framed = page.locator("iframe");
  await expect(page.getByText("1 / 5")).toBeVisible();
  await expect(framed).toHaveCount(0);

  await button(page, "More").click();
  await button(page, /AI Template Beautify/).click();
  await button(page, /Start Beautifying/).click();
  await expect(button(page, "Apply Template")).toBeVisible();
  // The template is paid for, so it must survive a restart of the app.
  await page.reload();
  await page.getByText("Today's Study Goal").click();
  await button(page, "More").click();
  await button(page, /AI Template Beautify/).click();
  // The back of the card. While it moves or fades, the answer can be read.
  const movedBacks = await page.evaluateHandle(() => {
    const moved: string[] = [];
    document.addEventListener("transitionrun", ({ target, propertyName }) => {
      if ((target as Element).matches("[inert]:has(> header)")) moved.push(propertyName);
    });
    return moved;
  });
  await button(page, "Apply Template").click();
  await expect(page.getByText("Template beautified successfully!")).toBeVisible();
  await expect(
    framed
      .first()
      .contentFrame()
      .getByText(/What does the text say/),
  ).toBeVisible();
  expect(await movedBacks.jsonValue()).toEqual([]);

  await page.goBack();
  await button(page, "Library").click();
  await page.getByRole("radio", { name: "Cards" }).click();
  await button(page, /What does the text say/)
    .first()
    .click();
  await expect(framed).not.toHaveCount(0);
  await button(page, "AI Template Beautification").click();
  // Here, the next button moves to the place of this one.
  await page.setViewportSize({ width: 360, height: 640 });
  const { centre } = await standing(button(page, "Restore Original Template"));
  // The design that was removed can be applied again. A double tap must not pay for another one.
  await tapTwice(page, centre, () => expect(button(page, "Apply Template")).toBeVisible());
  await expect(page.getByText("Original template restored")).toBeVisible();
  await page.goBack();
  await expect(framed).toHaveCount(0);
  expect(designs).toHaveLength(1);
});
