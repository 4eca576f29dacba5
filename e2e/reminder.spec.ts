import { expect, test } from "@playwright/test";
import { findChromium } from "../scripts/ensureTools.mjs";

// Few browsers show notifications at a set time yet; this one does when asked to.
const args = ["--enable-features=NotificationTriggers", "--enable-blink-features=NotificationTriggers"];
test.use({
  launchOptions: { executablePath: findChromium(), args },
  permissions: ["notifications"],
  serviceWorkers: "allow",
});

test("hands the study reminder to the device, and takes it back", async ({ page }) => {
  await page.addInitScript(() => localStorage.setItem("preference.has_completed_card_onboarding", "true"));
  await page.goto("/");
  const held = () =>
    page.evaluate(async () => {
      const registration = await navigator.serviceWorker.ready;
      const filter = { includeTriggered: true } as GetNotificationOptions;
      return (await registration.getNotifications(filter)).map(({ title }) => title);
    });
  await page.getByRole("button", { name: "Me", exact: true }).click();
  await page.getByRole("button", { name: "Settings" }).click();
  const reminder = page.getByRole("switch", { name: "Study Reminder" });
  await reminder.click();
  await expect(reminder).toBeChecked();
  expect(await held()).toEqual(Array.from({ length: 28 }, () => "Study Reminder"));

  await page.getByText("Every day at 08:00").click();
  await page.getByLabel("Time", { exact: true }).fill("21:30");
  await page.getByRole("button", { name: "Confirm" }).click();
  await expect(page.getByText("Every day at 21:30")).toBeVisible();
  expect(await held()).toHaveLength(28);

  await reminder.click();
  await expect(reminder).not.toBeChecked();
  expect(await held()).toEqual([]);
});
