import { devices, expect, type Page, test } from "@playwright/test";
import { chooseType } from "./chooseType";
import { fillCollection, longSteps, readNumbers, type Statements } from "./fillCollection";
import { phoneKeyboard } from "./phoneKeyboard";
import { skipWelcome } from "./skipWelcome";
import { standing } from "./standing";
import { tapTwice } from "./tapTwice";
import { waitForDraft } from "./waitForDraft";

test.beforeEach(async ({ context }) => {
  await skipWelcome(context);
});

const field = (page: Page, name: string) => page.getByRole("textbox", { name, exact: true });
const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true });

async function openEditor(page: Page) {
  await page.goto("/");
  await button(page, "Library").click();
  await page.getByRole("radio", { name: "Cards" }).click();
  await button(page, "New Card").first().click();
  await expect(
    field(page, "Front").or(field(page, "Side A")).or(field(page, "Question")).first(),
  ).toBeFocused();
}

async function write(page: Page, name: string, text: string) {
  await field(page, name).click();
  await page.keyboard.type(text);
}

async function insertFormula(page: Page, latex: string) {
  await button(page, "Formula").click();
  await page.getByRole("textbox", { name: "LaTeX" }).fill(latex);
  await page.getByRole("dialog").getByRole("button", { name: "Insert" }).click();
  await expect(button(page, `Edit the formula ${latex}`)).toBeVisible();
  await expect(field(page, "Front")).toBeFocused();
}

async function saveAndContinue(page: Page) {
  await button(page, "Save & Continue").click();
  await expect(page.getByRole("textbox").first()).toHaveText("");
}

/** A custom note type. */
const vocabulary: Statements = [
  [
    "INSERT INTO notetypes (id, name, mtime_secs, usn, config) VALUES (77, 'Vocabulary', 1, -1, CAST('{}' AS BLOB))",
  ],
  ...["Word", "Meaning", "Example"].map((name, ord): [string, unknown[]] => [
    "INSERT INTO fields (ntid, ord, name, config) VALUES (77, ?, ?, CAST('{}' AS BLOB))",
    [ord, name],
  ]),
  [
    "INSERT INTO templates (ntid, ord, name, mtime_secs, usn, config) VALUES (77, 0, 'Card', 1, -1, CAST(? AS BLOB))",
    [JSON.stringify({ qfmt: "{{Word}}", afmt: "{{FrontSide}}<hr id=answer>{{Meaning}} {{Example}}" })],
  ],
];

/** A note of the type "Q&A" with one card. Its queue is -1 for a suspended card. */
const storedCard = (fields: string, { id = 1, queue = 0 } = {}): Statements => [
  [
    `INSERT INTO notes (id, guid, mid, mod, usn, tags, flds, sfld, csum, flags, data)
      VALUES (?1, 'a' || ?1, 1600000000000, 0, -1, '', ?2, '', 0, 0, '')`,
    [id, fields],
  ],
  [
    `INSERT INTO cards (id, nid, did, ord, mod, usn, type, queue, due, ivl, factor, reps, lapses, left, odue, odid, flags, data)
      VALUES (?1, ?1, 1, 0, 0, -1, 0, ?2, 1, 0, 2500, 0, 0, 0, 0, 0, 0, '')`,
    [id, queue],
  ],
];

test("one card of every kind is written, found in its deck and studied", async ({
  page,
  context,
  baseURL,
}) => {
  test.slow();
  await fillCollection(context, baseURL!, [...vocabulary, longSteps]);
  await openEditor(page);
  await page.keyboard.type("two sides");
  // Tab leads from one side to the other.
  await page.keyboard.press("Tab");
  await page.keyboard.type("back 1");
  await saveAndContinue(page);

  // The next card starts at once, with the same type and deck, and the cursor in the first field.
  await expect(field(page, "Front")).toBeFocused();
  await page.getByRole("radio", { name: "Reversible" }).click();
  await write(page, "Side A", "reversed A");
  await write(page, "Side B", "reversed B");
  await saveAndContinue(page);

  await page.getByRole("radio", { name: "Optional" }).click();
  await write(page, "Side A", "optional A");
  await write(page, "Side B", "optional B");
  await button(page, "Generate Reversed Card").click();
  await saveAndContinue(page);

  await chooseType(page, "Q&A (type in answer)");
  await write(page, "Question (Front)", "typed question");
  await write(page, "Standard Answer (Back)", "answer");
  await saveAndContinue(page);

  await chooseType(page, "Text Mask");
  await write(page, "Front · Cloze Text", "Paris");
  await page.getByRole("option", { name: "Paris" }).tap();
  await expect(field(page, "Front · Cloze Text")).toBeFocused();
  // Typing continues after the blank.
  await page.keyboard.type(" is the capital of France");
  await page.getByRole("option", { name: "France" }).tap();
  await saveAndContinue(page);
  await expect(page.getByRole("option")).toHaveCount(0);

  await page.getByRole("switch", { name: "Input Validation" }).click();
  await write(page, "Front · Cloze Text", "Rome in Italy");
  await page.getByRole("option", { name: "Rome" }).click();
  await saveAndContinue(page);

  // Whatever type was used last, custom types are one tap away.
  await page.getByRole("button", { name: /^Note Type / }).click();
  await page.getByRole("radio", { name: "Custom" }).click();
  await page.getByRole("button", { name: "Vocabulary" }).click();
  await write(page, "Word", "own word");
  await write(page, "Example", "an example");
  await saveAndContinue(page);

  await chooseType(page, "Choice Single or multiple");
  await write(page, "Question", "2 + 2?");
  await write(page, "Enter content for option A...", "3");
  await page.keyboard.press("Enter");
  await page.keyboard.type("4");
  await button(page, "B is correct").click();
  await button(page, "Save").click();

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
    ["own word"],
    ["2 + 2?", (page) => button(page, "B. 4").click()],
  ];
  for (const [index, [shown, answer]] of cards.entries()) {
    await expect(page.getByText(`${index + 1} / 10`)).toBeVisible();
    await expect(page.getByText(shown).first()).toBeVisible();
    if (answer) await answer(page);
    else await button(page, "Show Answer").click();
    await expect(button(page, "Show Question")).toBeVisible();
    if (answer) await page.getByRole("button", { name: /^Next/ }).first().click();
    else await button(page, "Remembered").click();
  }
  await expect(page.getByText("10 cards", { exact: true })).toBeVisible();
});

async function type(page: Page, answer: string) {
  await page.getByRole("textbox").last().fill(answer);
  await page.keyboard.press("Enter");
}

test("typed text survives a killed app and a full disk, and can be discarded with one tap", async ({
  context,
  baseURL,
}) => {
  // Simulates a full disk for one of the notes.
  await fillCollection(context, baseURL!, [
    [
      "CREATE TRIGGER full BEFORE INSERT ON notes WHEN NEW.flds LIKE 'too long%' BEGIN SELECT RAISE(ABORT, 'full'); END",
    ],
  ]);
  const killed = await context.newPage();
  await openEditor(killed);
  await killed.keyboard.type("too long");
  await waitForDraft(killed, "too long");
  await killed.close({ runBeforeUnload: false });

  const page = await context.newPage();
  await openEditor(page);
  await page.keyboard.type(" again");
  await expect(field(page, "Front")).toHaveText("too long again");
  await button(page, "Save").click();
  await expect(page.getByRole("alert").getByText("Save failed")).toBeVisible();
  await expect(field(page, "Front")).toHaveText("too long again");

  await page.goBack();
  await button(page, "New Card").first().click();
  await expect(field(page, "Front")).toHaveText("too long again");
  await button(page, "Save").click();
  await expect(page.getByRole("alert")).toBeVisible();
  await button(page, "Discard").click();
  await expect(field(page, "Front")).toHaveText("");
  await expect(page.getByRole("alert")).toBeHidden();
  await button(page, "Save").click();
  await expect(page.getByText("Fill in the front or question first")).toBeVisible();
  await expect(field(page, "Front")).toBeFocused();
});

test("unfinished input is kept, or the learner is asked about it", async ({ page }) => {
  await openEditor(page);
  await page.keyboard.type("energy ");
  await button(page, "Formula").click();
  await page.getByRole("dialog").getByRole("textbox").fill("mc^2");
  await page.goBack();
  await expect(page.getByText("Save your changes?")).toBeVisible();
  await page.getByRole("dialog").getByRole("button", { name: "Save", exact: true }).click();
  await expect(button(page, "Edit the formula mc^2")).toBeVisible();

  await button(page, "Add Tag").click();
  await page.getByPlaceholder("Search or add tags").fill("physics");
  await button(page, "Done").click();
  await expect(button(page, "Remove the tag physics")).toBeVisible();
  await expect(page.getByPlaceholder("Search or add tags")).toHaveCount(0);
  // Text that was typed to search for a tag does not become one.
  await button(page, "Add Tag").click();
  await page.getByPlaceholder("Search or add tags").fill("phy");
  await page.getByRole("dialog").getByRole("button", { name: "physics", exact: true, pressed: true }).click();
  await button(page, "Done").click();
  await expect(page.getByRole("button", { name: /^Remove the tag/ })).toHaveCount(0);

  await page.getByRole("button", { name: /^Deck / }).click();
  await button(page, "Create Top-level Deck").click();
  await page.getByRole("textbox", { name: "Deck Name" }).fill("Einstein");
  await button(page, "Save Deck Settings").click();
  await expect(
    page.getByRole("dialog").getByRole("button", { name: "Einstein", pressed: true }),
  ).toBeVisible();
  await page.goBack();
  await expect(page.getByRole("button", { name: "Deck Einstein" })).toBeVisible();
  // One tap is enough to continue in another field.
  for (const name of ["Front", "Back"]) {
    await field(page, name).tap();
    await expect(field(page, name)).toBeFocused();
  }
});

test("a double tap on the button for a new card leaves the cursor in its first field", async ({ page }) => {
  await page.goto("/");
  await button(page, "Library").click();
  await page.getByRole("radio", { name: "Cards" }).click();
  const { centre } = await standing(button(page, "New Card").first());
  const front = page.getByRole("textbox", { name: "Front", exact: true });
  await tapTwice(page, centre, () => expect(front).toBeFocused());
  await page.keyboard.type("dog");
  await expect(front).toHaveText("dog");
});

test("a double tap on an option's delete button keeps the next option", async ({ page }) => {
  await openEditor(page);
  await chooseType(page, "Choice Single or multiple");
  const { centre } = await standing(button(page, "Delete Option B"));
  await tapTwice(page, centre, () => expect(button(page, "Delete Option D")).toBeHidden());
  await button(page, "Delete Option C").tap();
  await expect(button(page, "Delete Option B")).toBeHidden();
});

test("a second tap on the save button stores no second card, even before the editor has closed", async ({
  page,
}) => {
  await openEditor(page);
  await page.keyboard.type("only once");
  const save = button(page, "Save");
  await save.evaluate((button) =>
    new MutationObserver(() => button.ariaBusy === "false" && (button as HTMLButtonElement).click()).observe(
      button,
      { attributeFilter: ["aria-busy"] },
    ),
  );
  await save.click();
  await expect(page.getByRole("heading", { name: "Add Card" })).toBeHidden();
  await expect(page.getByRole("button", { name: "only once" })).toHaveCount(1);
});

test("with an open keyboard on a small phone, a card takes two taps", async ({ page }) => {
  await page.setViewportSize({ width: 360, height: 640 });
  await openEditor(page);
  await page.setViewportSize({ width: 360, height: 330 });
  for (const word of ["one", "two"]) {
    await expect(field(page, "Front")).toHaveText("");
    await expect(field(page, "Front")).toBeFocused();
    await page.keyboard.type(word);
    const title = page.getByRole("heading", { name: "Back", exact: true });
    await expect(title).toBeInViewport({ ratio: 1 });
    const { x, centre } = await standing(title);
    await page.touchscreen.tap(x + 12, centre.y);
    await expect(field(page, "Back")).toBeFocused();
    await page.keyboard.type(`${word} back`);
    await button(page, "Save & Continue").tap();
  }
  await expect(field(page, "Front")).toHaveText("");
  // With nothing left to save, this closes the editor.
  await button(page, "Save").tap();
  await expect(page.getByText("two", { exact: true })).toBeVisible();
});

test("the text is kept while the learner tries other note types", async ({ page }) => {
  await openEditor(page);
  await page.keyboard.type("a question");
  await chooseType(page, "Image Mask");
  await expect(page.getByText("a question")).toBeHidden();
  await chooseType(page, "Choice Single or multiple");
  await expect(field(page, "Question")).toHaveText("a question");
});

test("the arrow keys lead through all directions of a card", async ({ page }) => {
  await openEditor(page);
  await page.getByRole("radio", { name: "Single" }).focus();
  for (const name of ["Reversible", "Optional"]) {
    await page.keyboard.press("ArrowRight");
    await expect(page.getByRole("radio", { name, checked: true })).toBeFocused();
  }
});

test("keyboard users keep their place when they choose to type the answers into the blanks", async ({
  page,
}) => {
  await openEditor(page);
  await chooseType(page, "Text Mask");
  await page.getByRole("switch", { name: "Input Validation" }).focus();
  for (const checked of [true, false]) {
    await page.keyboard.press("Space");
    await expect(page.getByRole("switch", { name: "Input Validation", checked })).toBeFocused();
  }
});

test("options return with the choice question, also after the learner has typed in another note type", async ({
  page,
}) => {
  const option = (letter: string) => field(page, `Enter content for option ${letter}...`);
  const undo = () => page.getByRole("status").getByRole("button", { name: "Undo" }).click();
  await openEditor(page);
  await chooseType(page, "Choice Single or multiple");
  await write(page, "Question", "capital of France?");
  await write(page, "Enter content for option A...", "Lyon");
  await write(page, "Enter content for option B...", "Paris");
  await button(page, "B is correct").click();

  await chooseType(page, "Q&A Front question");
  await expect(field(page, "Back")).toHaveText("Paris");
  await write(page, "Back", "on the Seine, ");
  await chooseType(page, "Text Mask");
  await chooseType(page, "Choice Single or multiple");
  await expect(option("A")).toHaveText("Lyon");
  await expect(button(page, "B is correct")).toHaveAttribute("aria-pressed", "true");
  // The text of the back has no field here, and the options have none there. Neither is lost.
  await undo();
  await expect(field(page, "Back · Extra Notes")).toContainText("on the Seine");
  await undo();
  await expect(option("B")).toHaveText("Paris");
});

test("a typo is corrected in the formatted text, also with an input method", async ({ context, baseURL }) => {
  await fillCollection(
    context,
    baseURL!,
    storedCard("<div>Der <b>Hunt</b></div><div>\\(x^2\\) 世</div>\u001fthe dog"),
  );
  const page = await context.newPage();
  const keyboard = await phoneKeyboard(page);
  await page.goto("/");
  await button(page, "Library").click();
  await page.getByRole("radio", { name: "Cards" }).click();
  await page.getByRole("button", { name: /^Der Hunt/ }).click();
  await button(page, "Edit").click();
  await field(page, "Front").getByText("Hunt").click();
  await page.keyboard.press("End");
  await page.keyboard.press("Backspace");
  await page.keyboard.type("d");
  // An input method for Chinese first inserts Latin letters, and then replaces them with characters.
  await page.keyboard.press("Control+End");
  for (const text of ["j", "jie"]) await keyboard.compose(text);
  await keyboard.commit("界");
  await expect(field(page, "Front")).toContainText("世界");
  await button(page, "Save").click();
  await expect(page.getByRole("definition").filter({ hasText: "Der Hund" })).toBeVisible();
  await page.close();

  const [same] = await readNumbers(
    context,
    baseURL!,
    `SELECT flds = '<div>Der <b>Hund</b></div><div>\\(x^2\\) 世界</div>' || char(31) || 'the dog' FROM notes`,
  );
  expect(same).toBe(1);
});

test("a word becomes a blank, or is followed by bold text, while the keyboard still composes it", async ({
  page,
}) => {
  const keyboard = await phoneKeyboard(page);
  await openEditor(page);
  await chooseType(page, "Text Mask");
  await field(page, "Front · Cloze Text").click();
  await keyboard.compose("Paris");
  await page.getByRole("option", { name: "Paris" }).tap();
  await expect(page.getByText("1 blank")).toBeVisible();
  await keyboard.commit(" is ");
  await keyboard.compose("big");
  // ProseMirror takes a tap on the text for the end of the composition, but the keyboard continues.
  await field(page, "Front · Cloze Text").tap({ position: { x: 300, y: 10 } });
  await button(page, "Bold").tap();
  await expect(button(page, "Bold")).toHaveAttribute("aria-pressed", "true");
  await keyboard.commit(" and old");
  await waitForDraft(page, "{{c1::Paris}} is big<b> and old</b>");

  // One tap is enough for a button, also if the word has been scrolled away.
  await page.setViewportSize({ width: 360, height: 340 });
  await field(page, "Back · Extra Notes").tap();
  await keyboard.compose("France");
  await page.getByRole("button", { name: /^Deck / }).tap();
  await expect(page.getByRole("dialog").getByText("Default")).toBeVisible();
});

test("the keyboard stays open while options are deleted, and the cursor in its option", async ({ page }) => {
  await openEditor(page);
  await chooseType(page, "Choice Single or multiple");
  const option = (letter: string) => field(page, `Enter content for option ${letter}...`);
  await option("C").tap();
  await page.keyboard.type("Ro");
  await button(page, "Delete Option A").tap();
  await page.keyboard.type("me");
  await expect(option("B")).toHaveText("Rome");
  await button(page, "Delete Option B").tap();
  await page.keyboard.type("Paris");
  await expect(option("B")).toHaveText("Paris");
});

test("the first word in a field that a swap has emptied is typed once", async ({ page }) => {
  const keyboard = await phoneKeyboard(page);
  await openEditor(page);
  await page.keyboard.type("Paris");
  await field(page, "Front").tap();
  await button(page, "Swap Sides").tap();
  await expect(field(page, "Back")).toHaveText("Paris");
  await field(page, "Front").tap();
  await keyboard.compose("F");
  await keyboard.compose("France");
  await expect(field(page, "Front")).toHaveText("France");
});

test.describe("on Android", () => {
  test.use({ userAgent: devices["Pixel 7"].userAgent });

  test("the keyboard can continue a word after a pause, and bold text can follow it, also on a new line", async ({
    page,
  }) => {
    const keyboard = await phoneKeyboard(page);
    await page.clock.install();
    await openEditor(page);
    await keyboard.compose("bi");
    await expect(field(page, "Front")).toHaveText("bi");
    await page.clock.fastForward(6000);
    await keyboard.compose("big");
    await page.clock.fastForward(6000);
    await button(page, "Bold").tap();
    await expect(button(page, "Bold")).toHaveAttribute("aria-pressed", "true");
    await keyboard.compose("and");
    await waitForDraft(page, '"big<b>and</b>');
    await keyboard.commit("and");
    await page.keyboard.press("Enter");
    await keyboard.compose("old");
    await waitForDraft(page, '"big<b>and<br>old</b>');

    // Also in text that was bold when the editor opened.
    await page.goBack();
    await button(page, "New Card").first().click();
    await expect(field(page, "Front")).toBeFocused();
    await keyboard.compose("er");
    await keyboard.commit("er");
    await page.keyboard.press("Enter");
    await keyboard.compose("new");
    await waitForDraft(page, '"big<b>and<br>older<br>new</b>');

    // The learner scrolls with a finger on the text, in the middle of a word.
    const finger = await page.context().newCDPSession(page);
    const { centre } = await standing(field(page, "Front"));
    const touch = (
      type: "touchStart" | "touchMove" | "touchEnd",
      ...touchPoints: { x: number; y: number }[]
    ) => finger.send("Input.dispatchTouchEvent", { type, touchPoints });
    await touch("touchStart", centre);
    await touch("touchMove", { x: centre.x, y: centre.y + 60 });
    await touch("touchEnd");
    await keyboard.compose("newer");
    await waitForDraft(page, '"big<b>and<br>older<br>newer</b>');
  });

  test("Enter before a formula inserts one line break", async ({ page }) => {
    await openEditor(page);
    await insertFormula(page, "E");
    await page.keyboard.type("!");
    await waitForDraft(page, "[/inline]!");
    await page.keyboard.press("Home");
    await page.keyboard.type("energy");
    await page.keyboard.press("Enter");
    await page.keyboard.type("is ");
    await waitForDraft(page, '"energy<br>is [inline]E');
  });
});

test("only the tapped word becomes a blank while the keyboard is still composing another one", async ({
  page,
}) => {
  const keyboard = await phoneKeyboard(page);
  await openEditor(page);
  await chooseType(page, "Text Mask");
  const text = field(page, "Front · Cloze Text");
  await text.tap();
  await page.keyboard.type("Paris is ");
  await keyboard.compose("big");
  await page.getByRole("option", { name: "Paris" }).tap();
  await expect(text.locator("[data-blank]")).toHaveText("Paris");
  await expect(text).toBeFocused();
  // The tap has finished the word.
  await keyboard.commit(" ");
  await page.keyboard.type("and old");
  await expect(text).toHaveText("Paris is big and old");
  await expect(text.locator("[data-blank]")).toHaveText("Paris");
});

test("text that an input method writes after a stored blank does not become part of it", async ({ page }) => {
  const keyboard = await phoneKeyboard(page);
  await openEditor(page);
  await chooseType(page, "Text Mask");
  const text = field(page, "Front · Cloze Text");
  await text.tap();
  await page.keyboard.type("in Paris");
  await page.getByRole("option", { name: "Paris" }).tap();
  await expect(page.getByText("1 blank")).toBeVisible();
  await button(page, "Save").click();
  await page.getByRole("button", { name: /^in / }).click();
  await button(page, "Edit").click();
  await text.click();
  await page.keyboard.press("End");
  await keyboard.compose("shi");
  await keyboard.commit("市");
  await waitForDraft(page, "in {{c1::Paris}}市");
});

test("text can be typed after a tap beside a sound", async ({ page, context, baseURL }) => {
  await fillCollection(context, baseURL!, storedCard("[sound:dog.mp3]\u001fdog"));
  await page.goto("/");
  await button(page, "Library").click();
  await button(page, "Start study").click();
  await button(page, "Edit Card").click();
  const front = field(page, "Front");
  await expect(front).toContainText("dog.mp3");
  const { height } = await standing(front);
  await front.tap({ position: { x: 2, y: height - 3 } });
  await page.keyboard.type("hear");
  await expect(front).toContainText("hear");
});

test("a card that was opened again from the player has the same text in both editors", async ({
  page,
  context,
  baseURL,
}) => {
  await fillCollection(context, baseURL!, [
    ...storedCard("dog\u001fHund"),
    ...storedCard("cat\u001fKatze", { id: 2, queue: -1 }),
  ]);
  await page.goto("/");
  await button(page, "Library").click();
  await button(page, "Start study").click();
  await button(page, "Audio Playback").click();
  const editCard = async () => {
    await button(page, "Show the card").click();
    await button(page, "Edit").click();
  };
  await editCard();
  await write(page, "Back", ", der");
  await page.getByRole("button", { name: /^Open the player/ }).click();
  await editCard();
  await expect(field(page, "Back")).toHaveText("Hund, der");
  await write(page, "Front", "gy");
  await button(page, "Save").click();
  // Another card in between.
  await button(page, "Previous card").click();
  await button(page, "Edit").click();
  await expect(field(page, "Front")).toHaveText("cat");
  await page.goBack();
  for (const name of ["Edit", "Show the card"]) {
    await expect(button(page, name)).toBeVisible();
    await page.goBack();
  }
  await expect(field(page, "Front")).toHaveText("doggy");
  await expect(field(page, "Back")).toHaveText("Hund, der");
});

test("a copied sentence is pasted within a line, and without its blanks into a field that has none", async ({
  page,
}) => {
  await openEditor(page);
  await chooseType(page, "Text Mask");
  await write(page, "Front · Cloze Text", "Paris is big");
  await page.getByRole("option", { name: "Paris" }).click();
  await field(page, "Front · Cloze Text").press("ControlOrMeta+a");
  await page.keyboard.press("ControlOrMeta+c");
  await write(page, "Back · Extra Notes", "So ");
  await page.keyboard.press("ControlOrMeta+v");
  await waitForDraft(page, "So Paris is big");
});

test("typed text follows a formatted word that was pasted at the start of a field", async ({ page }) => {
  await openEditor(page);
  await write(page, "Back", "city");
  await write(page, "Front", "big");
  for (const key of ["a", "b", "x"]) await page.keyboard.press(`ControlOrMeta+${key}`);
  await field(page, "Back").click({ position: { x: 1, y: 10 } });
  await page.keyboard.press("ControlOrMeta+v");
  await page.keyboard.type(", old ");
  await expect(field(page, "Back")).toHaveText("big, old city");
});

test("a pasted picture does not delete the selected text", async ({ page }) => {
  await openEditor(page);
  await page.keyboard.type("Paris");
  await page.keyboard.press("Control+a");
  await field(page, "Front").evaluate((text) => {
    const clipboardData = new DataTransfer();
    clipboardData.setData("text/html", "<img src='map.png'>");
    text.dispatchEvent(new ClipboardEvent("paste", { clipboardData, bubbles: true, cancelable: true }));
  });
  await expect(field(page, "Front")).toHaveText("Paris");
});

test("the reason in an imported answer is kept when another option changes", async ({ context, baseURL }) => {
  const answers = ["B. It is the capital.", "B. Unlike Lyon, it is the capital."];
  await fillCollection(
    context,
    baseURL!,
    answers.flatMap(
      (answer, index): Statements => [
        [
          `INSERT INTO notes (id, guid, mid, mod, usn, tags, flds, sfld, csum, flags, data)
          VALUES (?1, 'a' || ?1, 1600000000007, 0, -1, '', ?2, '', 0, 0, '')`,
          [index + 1, [`Question ${index + 1}`, "A. Lyon<br>B. Paris<br>C. Nice", answer, ""].join("\u001f")],
        ],
        [
          `INSERT INTO cards (id, nid, did, ord, mod, usn, type, queue, due, ivl, factor, reps, lapses, left, odue, odid, flags, data)
          VALUES (?1, ?1, 1, 0, 0, -1, 0, 0, 1, 0, 2500, 0, 0, 0, 0, 0, 0, '')`,
          [index + 1],
        ],
      ],
    ),
  );
  const page = await context.newPage();
  await page.goto("/");
  await button(page, "Library").click();
  await page.getByRole("radio", { name: "Cards" }).click();
  await page.getByRole("button", { name: /^Question 1/ }).click();
  await button(page, "Edit").click();
  await field(page, "Enter content for option C...").click();
  await page.keyboard.press("End");
  // "is" is also a word of the reason.
  await page.keyboard.type(" isle");
  await expect(button(page, "B is correct")).toHaveAttribute("aria-pressed", "true");
  await button(page, "Save").click();
  await expect(page.getByRole("definition").filter({ hasText: "It is the capital." })).toBeVisible();

  // Without Lyon, the answer would name Nice.
  await button(page, "Back").click();
  await page.getByRole("button", { name: /^Question 2/ }).click();
  await button(page, "Edit").click();
  await button(page, "Delete Option A").click();
  await expect(field(page, "Enter content for option B...")).toHaveText("Nice");
  await expect(button(page, "B is correct")).toHaveAttribute("aria-pressed", "false");
});

test("a formula can be inserted by keyboard, and the text gets the focus back", async ({ page }) => {
  await openEditor(page);
  await page.keyboard.type("energy ");
  await page.keyboard.press("Alt+F10");
  await expect(page.getByRole("toolbar").getByRole("button", { name: "Undo" })).toBeFocused();
  for (const result of ["left", "inserted"]) {
    await button(page, "Formula").focus();
    await page.keyboard.press("Enter");
    await expect(page.getByRole("textbox", { name: "LaTeX" })).toBeFocused();
    await page.keyboard.type("E=mc^2");
    if (result === "left") {
      await page.keyboard.press("Escape");
      await button(page, "Discard").press("Enter");
    } else await page.getByRole("dialog").getByRole("button", { name: "Insert" }).press("Enter");
    await expect(field(page, "Front")).toBeFocused();
  }
  await expect(field(page, "Front")).toContainText(/energy.*E.*mc/);
  // To continue a formula, the learner opens it and types.
  await button(page, "Edit the formula E=mc^2").press("Enter");
  await expect(page.getByRole("textbox", { name: "LaTeX" })).toBeFocused();
  await page.keyboard.type("+1");
  await button(page, "Save Changes").press("Enter");
  await expect(button(page, "Edit the formula E=mc^2+1")).toBeVisible();
});
