import { expect, type Page } from "@playwright/test";

/** Selects a note type in the card editor. */
export async function chooseType(page: Page, name: string) {
  await page.getByRole("button", { name: /^Note Type / }).click();
  // The list opens with the kind of the current type.
  await page.getByRole("dialog").getByRole("button", { name: "All", exact: true }).click();
  await page.getByRole("dialog").getByRole("radio", { name: "All", exact: true }).click();
  await page.getByRole("dialog").getByRole("button", { name }).click();
  await expect(page.getByRole("dialog")).toBeHidden();
}
