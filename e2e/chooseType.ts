import { expect, type Page } from "@playwright/test";

/** In the card editor. */
export async function chooseType(page: Page, name: string) {
  await page.getByRole("button", { name: /^Note Type / }).click();
  // It opens at the kind of the present one.
  await page.getByRole("dialog").getByRole("button", { name: "All", exact: true }).click();
  await page.getByRole("dialog").getByRole("radio", { name: "All", exact: true }).click();
  await page.getByRole("dialog").getByRole("button", { name }).click();
  await expect(page.getByRole("dialog")).toBeHidden();
}
