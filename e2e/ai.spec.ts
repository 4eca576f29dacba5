import { type BrowserContext, expect, type Page, test } from "@playwright/test";
import { fillCollection } from "./fillCollection";

test.beforeEach(({ context }) =>
  context.addInitScript(() => localStorage.setItem("preference.has_completed_card_onboarding", "true")),
);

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

let people = 0;

async function register(context: BrowserContext) {
  people += 1;
  const person = { username: `ai${Date.now() % 1e8}${people}`, password: "secret1" };
  const data = { ...person, re_password: "secret1", device_id: "1", device_name: "1", os_type: "web" };
  expect((await context.request.post("/api/v1/auth/register", { data })).ok()).toBe(true);
  return person;
}

async function logIn(page: Page, { username, password }: { username: string; password: string }) {
  await page.getByPlaceholder(/Enter your (email|username)/).fill(username);
  await page.getByPlaceholder("Enter your password").fill(password);
  await page.getByRole("checkbox").last().check();
  await page.getByRole("button", { name: "Log In", exact: true }).tap();
}

async function studyPlants(context: BrowserContext): Promise<Page> {
  const page = await context.newPage();
  await page.goto("/");
  await page.getByText("Plants", { exact: true }).first().tap();
  return page;
}

test("an AI explains a card, is asked on, makes a quiz of it, and follows the learner's own prompt", async ({
  context,
  baseURL,
}) => {
  await addCards(context, baseURL!, ["photosynthesis", "osmosis", "chlorophyll"]);
  const person = await register(context);
  const page = await studyPlants(context);
  const shot = (name: string) => page.screenshot({ path: `/tmp/t/${name}.png` });

  // Nobody is asked for a login before they ask for AI.
  await page.getByRole("button", { name: "Explain" }).tap();
  await page.getByRole("button", { name: "Go to Login" }).tap();
  await logIn(page, person);
  await expect(page.getByText("In short:")).toBeVisible();
  await page.getByRole("button", { name: "Regenerate Preview" }).waitFor();
  await shot("b1");

  await page.getByRole("button", { name: "Open and ask on" }).tap();
  await page.getByRole("textbox", { name: "Follow up" }).fill("And at night?");
  await shot("b2");
  await page.getByRole("button", { name: "Send" }).tap();
  await expect(page.getByRole("heading", { name: "And at night?" })).toBeVisible();
  await page.waitForTimeout(2800);
  await shot("b3");
  await page.getByRole("button", { name: "Set as Main Expansion" }).tap();
  await expect(page.getByText("Adopted and replaced")).toBeVisible();
  await shot("b4");
  await page.keyboard.press("Escape");
  await expect(page.getByRole("heading", { name: "And at night?" })).toHaveCount(1);

  await page.getByRole("button", { name: "Quiz me" }).tap();
  await page.getByRole("button", { name: "B. Recalling it again" }).tap();
  await page.waitForTimeout(500);
  await shot("b5");
  await page.getByRole("button", { name: "Open and ask on" }).tap();
  await page.getByRole("button", { name: "Custom" }).tap();
  await page.waitForTimeout(500);
  await shot("b6");
  await page.getByRole("button", { name: "New Prompt" }).tap();
  await page.getByLabel("Prompt Name").fill("As a story");
  await page.getByLabel("Prompt Template").fill("Tell it as a story: ");
  await page.getByRole("button", { name: "Front", exact: true }).first().tap();
  await expect(page.getByLabel("Prompt Template")).toHaveValue("Tell it as a story: {{Front}}");
  await page.waitForTimeout(500);
  await shot("b7");
  await page.getByRole("button", { name: "Save", exact: true }).tap();
  await page.waitForTimeout(500);
  await shot("b8");
});
