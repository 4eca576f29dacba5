import { expect, type Page, test } from "@playwright/test";
import { fillCollection, longSteps, type Statements } from "./fillCollection";
import { skipWelcome } from "./skipWelcome";
import { standing } from "./standing";

const unit = "\u001f";

/** One deck with ten new cards. */
const fill: Statements = [
  ["INSERT INTO decks (id, name, mtime_secs, usn, common, kind) VALUES (5, 'Spanish', 0, -1, x'', x'')"],
  ...["uno", "dos", "tres", "cuatro", "cinco", "seis", "siete", "ocho", "nueve", "diez"].flatMap(
    (word, index): [string, unknown[]][] => [
      [
        "INSERT INTO notes VALUES (?1, 'note' || ?1, 1600000000000, 0, -1, '', ?2, ?2, 0, 0, '')",
        [index + 1, `${word}${unit}${index + 1}`],
      ],
      [
        "INSERT INTO cards VALUES (?1, ?1, 5, 0, 0, -1, 0, 0, ?1, 0, 2500, 0, 0, 0, 0, 0, 0, '')",
        [index + 1],
      ],
    ],
  ),
];

async function openStatistics(page: Page) {
  await page.getByRole("button", { name: "Me", exact: true }).click();
  await page.getByRole("button", { name: "Study Statistics" }).click();
  await expect(page.getByRole("heading", { name: "Study Statistics" })).toBeVisible();
}

test("ten studied cards appear in every chart and on each card's page", async ({ context, baseURL }) => {
  await skipWelcome(context);
  await fillCollection(context, baseURL!, [...fill, longSteps]);
  const page = await context.newPage();
  await page.goto("/");

  await openStatistics(page);
  const explanation = page.getByText("It starts with your first review");
  // On a small phone, the example chart is further down. Another tab starts at its top again.
  await page.setViewportSize({ width: 320, height: 480 });
  await page.getByText("Daily Reviews", { exact: true }).scrollIntoViewIfNeeded();
  await expect(explanation).not.toBeInViewport();
  await page.getByRole("radio", { name: "Memory" }).click();
  await expect(explanation).toBeInViewport();
  await page.setViewportSize({ width: 390, height: 844 });
  await page.getByRole("button", { name: "Start Learning" }).click();
  for (let card = 1; card <= 10; card += 1) {
    await expect(page.getByText(`${card} / 10`)).toBeVisible();
    await page.getByRole("button", { name: "Remembered" }).click();
  }
  await expect(page.getByRole("button", { name: "Good 10 (100%)" })).toBeVisible();
  await page.getByRole("button", { name: "Back to Home" }).click();

  await openStatistics(page);
  const overview = page.getByRole("main").last();
  await expect(overview).toContainText("Streak1Day");
  await expect(overview).toContainText("Mastery Rate100%");
  const line = page.getByRole("img", { name: "10 today, 10 on the busiest day" });
  const strip = await standing(line.locator(".."));
  await page.touchscreen.tap(strip.x + strip.width - 20, strip.y + 60);
  const today = new Intl.DateTimeFormat("en", {
    month: "numeric",
    day: "numeric",
    timeZone: "Asia/Shanghai",
  });
  await expect(line).toContainText(`${today.format()}10`);

  await page.getByRole("button", { name: "Page 2 of 2" }).click();
  await expect(page.getByRole("img", { name: "1 day with reviews" })).toBeVisible();
  await page.getByRole("radio", { name: "Memory" }).click();
  await expect(page.getByRole("button", { name: "Learn 100.0%" })).toBeVisible();
  await expect(page.getByText("No forgetting data in the selected range")).toBeVisible();
  await page.getByRole("radio", { name: "Efficiency" }).click();
  await expect(page.getByRole("img", { name: "You remember best from" })).toBeVisible();
  await page.getByRole("button", { name: "Back" }).click();

  await page.getByRole("button", { name: "Library", exact: true }).click();
  await page.getByRole("button", { name: "Spanish" }).first().click();
  await page.getByRole("button", { name: "siete" }).click();
  await page.getByRole("radio", { name: "Diagnostics" }).click();
  await expect(page.getByText("85% Excellent")).toBeVisible();
  await expect(page.getByRole("heading", { name: "Review History Timeline (1)" })).toBeVisible();
  await page.getByRole("button", { name: "Good" }).click();
  await expect(page.getByRole("dialog")).toContainText("Review RatingGood");
});
