import { type Page, test } from "@playwright/test";

const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true });

/** From the question whether to log in to a new account. */
export async function signUp(page: Page) {
  await button(page, "Go to Login").click();
  await button(page, "Sign up").click();
  const name = `new${test.info().parallelIndex}_${Date.now() % 1e6}`;
  await page.getByPlaceholder("Enter your username").last().fill(name);
  await page.getByPlaceholder("Enter your password").last().fill("secret1");
  await page.getByRole("checkbox").last().check();
  await button(page, "Sign Up").click();
}
