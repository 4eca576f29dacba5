import { expect, type Page, test } from "@playwright/test";

test.beforeEach(async ({ context }) => {
  await context.addInitScript(() => localStorage.setItem("preference.has_completed_card_onboarding", "true"));
});

const field = (page: Page, name: string) => page.getByRole("textbox", { name, exact: true });
const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true });

async function openEditor(page: Page) {
  await page.goto("/");
  await button(page, "Library").click();
  await page.getByRole("radio", { name: "Cards" }).click();
  await button(page, "New Card").click();
  await expect(
    field(page, "Front").or(field(page, "Side A")).or(field(page, "Question")).first(),
  ).toBeFocused();
}

async function chooseType(page: Page, name: string) {
  await page.getByRole("button", { name: "Note type:" }).click();
  await page.getByRole("dialog").getByRole("button", { name }).click();
  await expect(page.getByRole("dialog")).toBeHidden();
}

async function write(page: Page, name: string, text: string) {
  await field(page, name).click();
  await page.keyboard.type(text);
}

async function saveAndGoOn(page: Page) {
  await button(page, "Save and go on").click();
  await expect(page.getByRole("textbox").first()).toHaveText("");
}

test("one card of every kind is written in a row, found in its deck and studied", async ({ page }) => {
  await openEditor(page);
  await page.keyboard.type("two sides");
  await write(page, "Back", "back 1");
  await saveAndGoOn(page);

  // The next one begins at once: same type, same deck, the cursor in the first field.
  await expect(field(page, "Front")).toBeFocused();
  await page.getByRole("radio", { name: "Reversible" }).click();
  await write(page, "Side A", "reversed A");
  await write(page, "Side B", "reversed B");
  await saveAndGoOn(page);

  await page.getByRole("radio", { name: "Optional" }).click();
  await write(page, "Side A", "optional A");
  await write(page, "Side B", "optional B");
  await button(page, "Generate Reversed Card").click();
  await saveAndGoOn(page);

  await chooseType(page, "Q&A (type in answer)");
  await write(page, "Question (Front)", "typed question");
  await write(page, "Standard Answer (Back)", "answer");
  await saveAndGoOn(page);

  await chooseType(page, "Text Mask");
  await write(page, "Front · Cloze Text", "Paris is the capital of France");
  await page.getByRole("option", { name: "Paris" }).click();
  await page.getByRole("option", { name: "France" }).click();
  await saveAndGoOn(page);

  await page.getByRole("switch", { name: "Input Validation" }).click();
  await write(page, "Front · Cloze Text", "Rome in Italy");
  await page.getByRole("option", { name: "Rome" }).click();
  await saveAndGoOn(page);

  await chooseType(page, "Choice Single or multiple");
  await write(page, "Question", "2 + 2?");
  await write(page, "Enter content for option A...", "3");
  await page.keyboard.press("Enter");
  await page.keyboard.type("4");
  await button(page, "A is right").click();
  await button(page, "B is right").click();
  await button(page, "Save").click();

  // Two sides 1, reversed 2, optional 1, typed 1, blanks 2, typed blank 1, choice 1.
  await expect(page.getByText("reversed A").first()).toBeVisible();
  await expect(page.getByText("2 + 2?").first()).toBeVisible();

  await page.getByRole("radio", { name: "Decks" }).click();
  await button(page, "Start study").click();
  const cards: [shown: string, answer?: (page: Page) => Promise<void>][] = [
    ["two sides"],
    ["reversed A"],
    ["reversed B"],
    ["optional A"],
    ["typed question", (page) => type(page, "answer")],
    ["is the capital of France"],
    ["Paris is the capital of"],
    ["in Italy", (page) => type(page, "Rome")],
    ["2 + 2?", (page) => button(page, "B. 4").click()],
  ];
  for (const [index, [shown, answer]] of cards.entries()) {
    await expect(page.getByText(`${index + 1} / 9`)).toBeVisible();
    await expect(page.getByText(shown).first()).toBeVisible();
    if (answer) await answer(page);
    else await page.keyboard.press("Space");
    await expect(button(page, "Show Question")).toBeVisible();
    if (answer) await button(page, "Next").click();
    else await page.keyboard.press("4");
  }
  await expect(page.getByText("9 cards", { exact: true })).toBeVisible();
});

async function type(page: Page, answer: string) {
  await page.getByRole("textbox").last().fill(answer);
  await page.keyboard.press("Enter");
}
