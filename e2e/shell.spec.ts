import { expect, test } from "@playwright/test";

test("a second tab says that the app is open elsewhere, and takes over when the first closes", async ({
  context,
}) => {
  const first = await context.newPage();
  await first.goto("/");
  await expect(first.getByRole("navigation", { name: "Main sections" })).toBeVisible();
  const second = await context.newPage();
  await second.goto("/");
  await expect(second.getByText("The app is open elsewhere")).toBeVisible();
  await first.close();
  await expect(second.getByRole("navigation", { name: "Main sections" })).toBeVisible();
});
