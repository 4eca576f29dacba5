import { type BrowserContext, expect, type Page, test } from "@playwright/test";
import { logIn, register } from "./accounts";
import { fillCollection } from "./fillCollection";
import { skipWelcome } from "./skipWelcome";
import { standing } from "./standing";
import { tapTwice } from "./tapTwice";

test.beforeEach(({ context }) => skipWelcome(context));

const addCards = (context: BrowserContext, origin: string, fronts: readonly string[]) =>
  fillCollection(context, origin, [
    ["INSERT INTO decks (id, name, mtime_secs, usn, common, kind) VALUES (5, 'Plants', 0, -1, x'', x'')"],
    ...fronts.flatMap((front, index): [string, unknown[]][] => [
      [
        `INSERT INTO notes (id, guid, mid, mod, usn, tags, flds, sfld, csum, flags, data)
          VALUES (?1, 'note' || ?1, 1600000000000, 0, -1, '', ?2, ?2, 0, 0, '')`,
        [index + 1, `${front}\u001fthe answer`],
      ],
      [
        `INSERT INTO cards (id, nid, did, ord, mod, usn, type, queue, due, ivl, factor, reps, lapses, left, odue, odid, flags, data)
          VALUES (?1, ?1, 5, 0, 0, -1, 0, 0, ?1, 0, 2500, 0, 0, 0, 0, 0, 0, '')`,
        [index + 1],
      ],
    ]),
  ]);

async function studyPlants(context: BrowserContext): Promise<Page> {
  const page = await context.newPage();
  await page.goto("/");
  await page.getByText("Plants", { exact: true }).first().tap();
  await expect(page.getByText("1 / 3")).toBeVisible();
  return page;
}

/** Guests only have to log in when they use AI. */
async function explainFirst(context: BrowserContext): Promise<Page> {
  const person = await register(context);
  const page = await studyPlants(context);
  await page.getByRole("button", { name: "Explain 1 gem" }).tap();
  await page.getByRole("button", { name: "Go to Login" }).tap();
  await logIn(page, person);
  return page;
}

/** The gems of the account, as stored on this phone. */
const gems = (page: Page) =>
  page.evaluate(() => {
    const stored = localStorage["preference.energy_profile_local_cache"];
    return stored && JSON.parse(JSON.parse(stored)).total_gems;
  });

async function writePrompt(page: Page, name: string, text: string) {
  await page.getByRole("button", { name: "Open & Follow Up" }).tap();
  await page.getByRole("button", { name: "Custom" }).tap();
  await page.getByRole("button", { name: "New Prompt" }).tap();
  await page.getByLabel("Prompt Name").fill(name);
  await page.getByLabel("Prompt Template").fill(text);
  await page.getByRole("button", { name: "Front", exact: true }).first().tap();
  await expect(page.getByLabel("Prompt Template")).toHaveValue(`${text}{{Front}}`);
  await page.getByRole("button", { name: "Save", exact: true }).tap();
  await expect(page.getByText("1 prompt")).toBeVisible();
  await page.getByRole("banner").filter({ hasText: "AI Prompts" }).getByLabel("Back").tap();
  await expect(page.getByRole("dialog").getByRole("button", { name })).toBeVisible();
  await page.keyboard.press("Escape");
}

test("AI explains a card, answers a question, writes a quiz, and uses the learner's own prompt", async ({
  context,
  baseURL,
}) => {
  await addCards(context, baseURL!, ["photosynthesis", "osmosis", "chlorophyll"]);
  const page = await explainFirst(context);
  await expect(page.getByText("In short:")).toBeVisible();
  await expect(page.getByRole("cell", { name: "Find an example" })).toBeVisible();

  await page.getByRole("button", { name: "Open & Follow Up" }).tap();
  const followUp = page.getByRole("textbox", { name: "Follow up" });
  await followUp.fill("And at ni");
  // Safari reports Enter like this if it has only finished a word.
  await followUp.dispatchEvent("keydown", { key: "Enter", keyCode: 229 });
  await followUp.fill("And at night? [slow]");
  // The second tap of a double tap neither stops the reply, nor closes an answer.
  const send = await standing(page.getByRole("button", { name: "Send" }));
  await tapTwice(page, send.centre, () => expect(page.getByRole("button", { name: "Stop" })).toBeVisible());
  // The reply would arrive in the chat of the suggestion, and not of the saved prompt.
  await expect(page.getByRole("button", { name: "Save Template" })).toBeDisabled();
  await page.getByRole("button", { name: "Set as Main Expansion" }).tap();
  await expect(page.getByText("Adopted and replaced")).toBeVisible();
  await page.keyboard.press("Escape");
  await expect(page.getByRole("dialog")).toBeHidden();
  await expect(page.getByRole("heading", { name: "And at night?" })).toBeVisible();

  await page.getByRole("button", { name: "Quiz me 1 gem" }).tap();
  const options = page.getByRole("listitem").filter({ hasText: /Recalling it again/ });
  await options.getByRole("button").tap();
  await expect(options.getByRole("button")).toHaveAttribute("aria-pressed", "true");
  // Screen readers do not tell the colours of the options.
  await expect(page.getByText("Correct answer: B")).toBeFocused();
  await expect.poll(() => gems(page)).toBe(7);

  await writePrompt(page, "As a story", "Tell it as a story: ");
  await page.getByRole("button", { name: "Remembered" }).tap();
  await expect(page.getByText("2 / 3")).toBeVisible();
  await page.getByRole("button", { name: "As a story 1 gem" }).tap();
  await expect(page.getByRole("heading", { name: "osmosis" })).toBeVisible();
  // The previous card still has its answers.
  await page.getByRole("button", { name: "Previous" }).tap();
  const answer = page.getByRole("heading", { name: "And at night?" });
  const explain = await standing(page.getByRole("button", { name: "Explain" }));
  await tapTwice(page, explain.centre, () => expect(answer).toBeVisible());
  await expect(answer).toBeVisible();

  // A proposal that is saved as a prompt keeps its answer. Deleting the prompt deletes the answer, too.
  await page.getByRole("button", { name: "Open & Follow Up" }).tap();
  const sheet = page.getByRole("dialog");
  await sheet.getByRole("button", { name: "Save Template" }).tap();
  await expect(sheet.getByRole("button", { name: "Save Template" })).toBeHidden();
  await expect(sheet.getByRole("button", { name: "Explain" })).toHaveCount(1);
  await sheet.getByRole("button", { name: "Custom" }).tap();
  await page.getByRole("button", { name: "Delete" }).last().tap();
  await page.getByRole("button", { name: "Delete", exact: true }).last().tap();
  await page.getByRole("banner").filter({ hasText: "AI Prompts" }).getByLabel("Back").tap();
  await expect(sheet.getByRole("heading", { name: "And at night?" })).toHaveCount(0);
});

test("proposed prompts keep the learner's changes, and are saved once", async ({ context, baseURL }) => {
  await addCards(context, baseURL!, ["photosynthesis"]);
  const person = await register(context);
  const page = await context.newPage();
  const tap = (name: string | RegExp) => page.getByRole("button", { name }).first().tap();
  await page.goto("/");
  await tap(/^Me$/);
  await tap("AI Prompts");
  await tap("All Note Types");
  await tap("Front question, back answer");
  await tap("Suggest Prompts");
  await tap("Go to Login");
  await logIn(page, person);
  await tap("Try It");
  await expect(page.getByRole("status").filter({ hasText: "Your AI answer is ready" })).toBeAttached();
  await page.getByPlaceholder("Ask for changes").fill("Shorter, please");
  await tap("Send");
  const wish = page.getByText("Shorter, please", { exact: true });
  await expect(wish).toBeVisible();
  await expect(page.getByRole("button", { name: "Save to Note Type" })).toBeEnabled();

  await tap("Adjust");
  await page.getByLabel("Prompt Name").fill("In my words");
  await tap(/^Save$/);
  await expect(page.getByRole("button", { name: "In my words" })).toBeVisible();
  await expect(wish).toBeVisible();
  await tap("Save to Note Type");
  await expect(page.getByText("3 prompts", { exact: true })).toBeVisible();
  await expect(page.getByRole("button", { name: /^In my words/ })).toHaveCount(1);
});

test("failed AI requests cost nothing, and delete no earlier answers", async ({ context, baseURL }) => {
  await addCards(context, baseURL!, ["photosynthesis", "osmosis", "chlorophyll"]);
  const page = await explainFirst(context);
  await expect(page.getByRole("cell", { name: "Find an example" })).toBeVisible();
  await expect.poll(() => gems(page)).toBe(9);

  await page.getByRole("button", { name: "Open & Follow Up" }).tap();
  await page.getByRole("textbox", { name: "Follow up" }).fill("Why? [no energy]");
  await page.getByRole("button", { name: "Send" }).tap();
  await expect(page.getByText("Insufficient AI Energy")).toBeVisible();
  await page.getByRole("button", { name: "Got It" }).tap();
  await expect(page.getByText("Why? [no energy]")).toBeVisible();
  await expect(page.getByRole("button", { name: "Ask Again" })).toBeVisible();
  await expect(page.getByRole("cell", { name: "Find an example" })).toBeVisible();
  await page.keyboard.press("Escape");

  await writePrompt(page, "Half", "[broken] Tell me more about ");
  await page.getByRole("button", { name: "Half 1 gem" }).tap();
  await expect(page.getByRole("alert")).toBeVisible();
  await page.getByRole("button", { name: "Explain" }).tap();
  await expect(page.getByRole("cell", { name: "Find an example" })).toBeVisible();
  // On a small phone, answers open in a sheet, so that the card and its buttons stay visible.
  await page.setViewportSize({ width: 360, height: 640 });
  await expect(page.getByText("photosynthesis").first()).toBeInViewport({ ratio: 1 });
  await page.getByRole("button", { name: "Explain" }).tap();
  await expect(page.getByRole("dialog").getByRole("cell", { name: "Find an example" })).toBeVisible();
  await page.keyboard.press("Escape");
  await page.getByRole("button", { name: "Show Answer" }).tap();
  await page.getByRole("button", { name: "Show Question" }).tap();
  await page.reload();
  await expect.poll(() => gems(page)).toBe(9);
});

test("an answer arrives even if the app was closed during the request, and is charged once", async ({
  context,
  baseURL,
}) => {
  await addCards(context, baseURL!, ["photosynthesis [slow]", "osmosis [loop]", "chlorophyll"]);
  const page = await explainFirst(context);
  await expect(page.getByText("In short:")).toBeVisible();
  await page.reload();
  await page.getByText("Plants", { exact: true }).first().tap();
  await expect(page.getByRole("status").filter({ hasText: "Your AI answer is ready" })).toBeAttached({
    timeout: 60_000,
  });
  await page.getByRole("button", { name: "Explain", exact: true }).tap();
  await expect(page.getByText("Short rounds every day")).toBeVisible();
  await expect.poll(() => gems(page)).toBe(9);

  // An endless answer does not stop the session.
  await page.getByRole("button", { name: "Remembered" }).tap();
  await page.getByRole("button", { name: "Explain 1 gem" }).tap();
  await expect(page.getByText(">>>>>>>>").first()).toBeVisible();
  await expect(page.getByRole("button", { name: "Remembered" })).toBeVisible();
});

test("the app offers no AI if the server has none", async ({ context, baseURL }) => {
  await addCards(context, baseURL!, ["photosynthesis", "osmosis", "chlorophyll"]);
  await context.route("**/api/v1/app/status", (route) =>
    route.fulfill({ json: { code: 0, message: "", data: { has_ai: false } } }),
  );
  const page = await studyPlants(context);
  await page.getByRole("button", { name: "Show Answer" }).tap();
  await expect(page.getByRole("region", { name: "Key Points" })).toHaveCount(0);
  await page.getByRole("button", { name: "Close" }).tap();
  await page.getByRole("button", { name: "Me", exact: true }).tap();
  await page.getByRole("button", { name: "Note Types" }).tap();
  await page
    .getByRole("button", { name: /^Q&A .*Built-in/ })
    .first()
    .tap();
  await expect(page.getByRole("button", { name: "Edit Type" })).toBeVisible();
  await expect(page.getByText(/prompts/i)).toHaveCount(0);
});
