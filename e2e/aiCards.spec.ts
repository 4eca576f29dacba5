import { expect, type Page, test } from "@playwright/test";

const button = (page: Page, name: string | RegExp) => page.getByRole("button", { name, exact: true });
const generate = (page: Page) => button(page, /Smart Generate/);
const draft = (page: Page) => page.getByRole("article");

test.beforeEach(async ({ page }) => {
  await page.addInitScript(() => localStorage.setItem("preference.has_completed_card_onboarding", "true"));
  await page.goto("/");
});

async function openAiCards(page: Page) {
  await button(page, "Create").click();
  await page.getByText("AI Smart Cards").click();
}

async function signUp(page: Page) {
  await button(page, "Go to Login").click();
  await button(page, "Sign up").click();
  const name = `cards${test.info().parallelIndex}_${Date.now() % 1e6}`;
  await page.getByPlaceholder("Enter your username").last().fill(name);
  await page.getByPlaceholder("Enter your password").last().fill("secret1");
  await page.getByRole("checkbox").last().check();
  await button(page, "Sign Up").click();
}

const notes = `The heart has four chambers. The aorta is the largest artery. Veins carry blood to the heart.
Capillaries connect arteries and veins. The pulse is a wave of pressure.`;

test("a typed text becomes cards that are mended, thrown away, saved and studied", async ({ page }) => {
  await openAiCards(page);
  await signUp(page);
  await generate(page).click();
  await expect(page.getByText("Enter some text first")).toBeVisible();
  await page.getByRole("textbox").fill(notes);
  await generate(page).click();

  await expect(draft(page)).toHaveCount(5);
  await button(page, "Edit").nth(1).click();
  await page.getByRole("dialog").getByRole("textbox").first().fill("The aorta is wide");
  await page.getByRole("dialog").getByRole("button", { name: "Save" }).click();
  await expect(draft(page).nth(1)).toContainText("The aorta is wide");
  await button(page, "Delete").first().click();
  await button(page, "Undo").click();
  await expect(draft(page)).toHaveCount(5);
  await button(page, "Delete").nth(3).click();
  await page.getByRole("checkbox").nth(2).click();

  // Whoever leaves finds them again, even after the phone has closed the app.
  await page.reload();
  await openAiCards(page);
  await expect(page.getByText("4 cards waiting to be saved")).toBeVisible();
  await button(page, "View").click();
  await button(page, "Save (3/4)").click();
  await expect(page.getByText("Imported 3 cards")).toBeVisible();
  await expect(draft(page)).toHaveCount(1);
  await page.getByRole("checkbox").click();
  await button(page, "Save (1/1)").click();

  await expect(button(page, "Create")).toBeVisible();
  await button(page, "Library").click();
  await page
    .getByRole("button", { name: /Default/ })
    .first()
    .click();
  await expect(page.getByText("The aorta is wide")).toBeVisible();
});
