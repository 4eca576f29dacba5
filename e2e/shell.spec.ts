import { expect, test } from "@playwright/test";

test("a second tab says that the app is open elsewhere, and takes over when the first closes", async ({
  context,
}) => {
  const first = await context.newPage();
  await first.goto("/");
  await expect(first.getByRole("button", { name: "Dive into the Knowledge Sea" })).toBeVisible();
  const second = await context.newPage();
  await second.goto("/");
  await expect(second.getByText("The app is open elsewhere")).toBeVisible();
  await first.close();
  await expect(second.getByRole("button", { name: "Dive into the Knowledge Sea" })).toBeVisible();
});

test.describe("installed", () => {
  test.use({ serviceWorkers: "allow" });

  test("once opened, the app starts without a network, and can be installed", async ({ page, context }) => {
    await page.goto("/");
    await page.evaluate(async () => {
      await navigator.serviceWorker.ready;
    });
    // The worker takes over from the next visit on.
    await page.reload();
    await page.waitForFunction(() => navigator.serviceWorker.controller !== null);
    await context.setOffline(true);
    await page.reload();
    await expect(page.getByRole("button", { name: "Dive into the Knowledge Sea" })).toBeVisible();
    await context.setOffline(false);

    const manifest = await page.evaluate(async () => {
      const link = document.querySelector<HTMLLinkElement>('link[rel="manifest"]');
      return (await fetch(link!.href)).json();
    });
    expect(manifest).toMatchObject({ display: "standalone", start_url: "./" });
    for (const { src, sizes } of manifest.icons) {
      const size = await page.evaluate(async (address) => {
        const picture = await createImageBitmap(await (await fetch(address)).blob());
        return `${picture.width}x${picture.height}`;
      }, src);
      expect(size).toBe(sizes);
    }
  });
});
