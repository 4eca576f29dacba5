import { expect, type Page, test } from "@playwright/test";
import { skipWelcome } from "./skipWelcome";
import { slide } from "./slide";
import { standing } from "./standing";
import { tapTwice } from "./tapTwice";

/** Opens the app for a learner who has accepted the agreement. */
async function openHome(page: Page) {
  await skipWelcome(page);
  await page.goto("/");
  await expect(page.getByRole("button", { name: "Home", exact: true })).toBeVisible();
}

test("a second tab shows that the app is open elsewhere, and continues when the first one closes", async ({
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

  test("after one visit, the app starts without a network, and can be installed", async ({
    page,
    context,
  }) => {
    await page.goto("/");
    await page.evaluate(async () => {
      await navigator.serviceWorker.ready;
    });
    // The service worker controls the page from the next visit on.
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
    for (const { src, sizes } of [...manifest.icons, ...manifest.screenshots]) {
      const size = await page.evaluate(async (address) => {
        const picture = await createImageBitmap(await (await fetch(address)).blob());
        return `${picture.width}x${picture.height}`;
      }, src);
      expect(size).toBe(sizes);
    }
  });
});

test.describe("in a weak network", () => {
  test.use({ serviceWorkers: "allow" });

  test("a learner whose connection breaks during the first visit studies on, and later without a network", async ({
    page,
    context,
  }) => {
    // The explanations below a card are not needed for studying.
    const missing = "**/assets/KnowledgePointPanel-*.js";
    await context.route(missing, (route) => route.abort());
    await page.emulateMedia({ reducedMotion: "reduce" });
    await page.goto("/");
    await page.getByRole("checkbox").check();
    await page.getByRole("button", { name: "Dive into the Knowledge Sea" }).tap();
    await page.getByRole("button", { name: /Start with/ }).tap();
    const dontKnow = page.getByRole("button", { name: "I don't know" });
    await dontKnow.waitFor();
    await page.waitForFunction(async () => !(await navigator.serviceWorker.getRegistration()));
    await dontKnow.tap();
    await page.getByRole("button", { name: /You rated it/ }).tap();
    await expect(dontKnow).toBeVisible();

    await context.unroute(missing);
    await page.waitForFunction(() => navigator.serviceWorker.controller !== null);
    await context.setOffline(true);
    await page.reload();
    await expect(page.getByRole("button", { name: "Today's Study Goal" })).toContainText("1/ 8");
  });
});

test("a screen that is not on the phone yet leaves the app open if the learner retries without a network", async ({
  page,
  context,
}) => {
  const missing = "**/assets/MarketLibraryPage-*.js";
  await page.route(missing, (route) => route.abort());
  await openHome(page);
  await expect(page.getByText("Start with your first deck")).toBeVisible();
  await context.setOffline(true);
  await page.getByRole("button", { name: "Market", exact: true }).tap();
  const retry = page.getByRole("button", { name: "Retry" });
  await retry.tap();
  await expect(page.getByText("This can't load without a network")).toBeVisible();
  await page.unroute(missing);
  await context.setOffline(false);
  await retry.tap();
  await expect(retry).toBeHidden();
  await page.getByRole("button", { name: "Market", exact: true }).tap();
  await expect(page.getByRole("searchbox")).toBeVisible();
});

test("an inline script that gets into the page does not run", async ({ page }) => {
  await openHome(page);
  const hasRun = await page.evaluate(() => {
    const script = document.createElement("script");
    script.text = "window.hasRun = true";
    document.body.append(script);
    return "hasRun" in window;
  });
  expect(hasRun).toBe(false);
});

test("a failed start shows an error, and can be retried", async ({ page }) => {
  await page.addInitScript(() => {
    const storage = localStorage;
    Object.defineProperty(window, "localStorage", {
      configurable: true,
      get() {
        throw new DOMException("Access is denied for this document", "SecurityError");
      },
    });
    Object.assign(window, {
      allowStorage: () => Object.defineProperty(window, "localStorage", { value: storage }),
    });
  });
  await page.goto("/");
  await expect(page.getByText("The app could not start")).toBeVisible();
  await page.evaluate("allowStorage()");
  await page.getByRole("button", { name: "Retry" }).click();
  await expect(page.getByRole("button", { name: "Dive into the Knowledge Sea" })).toBeVisible();
});

test("a connection that is lost while the app loads leaves no empty page", async ({ page }) => {
  await page.route("**/assets/index-*.js", (route) => route.abort());
  await page.goto("/");
  const retry = page.getByRole("button", { name: "Tap to try again" });
  await expect(retry).toBeVisible();
  await page.unrouteAll();
  await retry.tap();
  await expect(page.getByRole("button", { name: "Dive into the Knowledge Sea" })).toBeVisible();
  await expect(retry).toHaveCount(0);
});

test("a style sheet that is lost while the app loads is requested again", async ({ page }) => {
  await page.route("**/assets/index-*.css", (route) => route.abort(), { times: 2 });
  await page.goto("/");
  const isStyled = () => page.evaluate(() => getComputedStyle(document.body).fontFamily.includes("Nunito"));
  await expect(page.getByRole("button", { name: "Dive into the Knowledge Sea" })).toBeVisible();
  await expect.poll(isStyled).toBe(true);
});

test("a browser that cannot parse the app's code shows that it is too old", async ({ page }) => {
  await page.route("**/assets/index-*.js", (route) =>
    route.fulfill({ contentType: "text/javascript", body: "a future way to write" }),
  );
  await page.goto("/");
  await expect(page.getByText("This browser is too old")).toBeVisible();
  await expect(page.getByRole("button")).toHaveCount(0);
});

test("a browser without `Intl.Segmenter` opens the collection", async ({ page }) => {
  const remove = "delete Intl.Segmenter;";
  await page.addInitScript(remove);
  await page.route("**/assets/collectionWorker-*.js", async (route) => {
    const response = await route.fetch();
    await route.fulfill({ response, body: remove + (await response.text()) });
  });
  await openHome(page);
  await expect(page.getByText("Start with your first deck")).toBeVisible();
});

test("learners whose browser deletes page data see the advice about the home screen, once", async ({
  page,
}) => {
  await page.addInitScript(() => {
    localStorage.setItem("preference.has_completed_card_onboarding", "true");
    Object.assign(window, { GestureEvent: class {} });
  });
  await page.goto("/");
  const advice = page.getByRole("dialog", { name: "Add the app to your home screen" });
  await expect(advice).toContainText("If you don't visit for seven days");
  await advice.getByRole("button", { name: "Got it" }).tap();
  await page.reload();
  await expect(page.getByRole("button", { name: "Home", exact: true })).toBeVisible();
  await expect(advice).toBeHidden();
});

test("the centre menu follows the finger, and a tap beside it only closes it", async ({ page }) => {
  await openHome(page);
  const create = page.getByRole("button", { name: "Create", exact: true });
  const menu = page.getByRole("navigation", { name: "Main sections" });
  const newDeck = menu.getByRole("button", { name: "Create Deck" });
  const below = await standing(page.getByRole("main").getByRole("button").first());
  await create.click();
  await expect(newDeck).toBeVisible();
  // The page behind the menu is inert.
  await expect(page.getByRole("button", { name: "Create Deck" })).toHaveCount(1);
  await page.mouse.click(below.centre.x, below.centre.y);
  await expect(newDeck).toBeHidden();
  await expect(page.getByRole("main")).toBeVisible();

  await create.click();
  // The entries rotate into view.
  await expect(newDeck).toBeInViewport({ ratio: 1 });
  const start = await standing(menu.getByRole("button", { name: "Import", exact: true }));
  const end = await standing(newDeck);
  await slide(page, start.centre, end.centre);
  await expect(page.getByRole("heading", { name: "Create Deck" })).toBeVisible();
});

test("scrolling over a slider does not change it, but a horizontal swipe does", async ({ page }) => {
  await openHome(page);
  await page.getByRole("button", { name: "Me", exact: true }).click();
  await page.getByRole("button", { name: "Settings" }).click();
  const limit = page.getByRole("slider", { name: "Daily New Cards Limit" });
  /** Returns a point on the slider. A tenth of its length stands for 9 or 10 cards. */
  const findPlace = async () => {
    const { x, y } = await standing(limit);
    return { x: x + 150, y: y + 10 };
  };
  let finger = await findPlace();
  await slide(page, finger, { x: finger.x + 15, y: finger.y - 120 });
  finger = await findPlace();
  await page.touchscreen.tap(finger.x, finger.y);
  await expect(page.getByText("20 cards")).toBeVisible();
  await slide(page, finger, { x: finger.x + 60, y: finger.y + 5 });
  await expect(page.getByText("20 cards")).toBeHidden();
});

test("settings are kept, even if the browser's storage is full", async ({ page }) => {
  const me = page.getByRole("button", { name: "Me", exact: true });
  const settings = page.getByRole("button", { name: "Settings" });
  const timer = page.getByRole("radio", { name: "20s" });
  await openHome(page);
  await me.click();
  await page.getByRole("radio", { name: "Light" }).click();
  await page.evaluate(() => {
    for (let size = 2 ** 22; size >= 1; size /= 2) {
      try {
        localStorage.setItem(`full ${size}`, "x".repeat(size));
      } catch {}
    }
  });
  await settings.click();
  await timer.click();
  await page.goBack();
  // This setting fits into the space of the previous one.
  await page.getByRole("radio", { name: "Dark" }).click();
  for (const start of ["no room", "no room", "room again"]) {
    if (start === "room again") {
      await page.evaluate(() => {
        for (const key of Object.keys(localStorage)) if (key.startsWith("full")) localStorage.removeItem(key);
      });
    }
    await page.reload();
    await me.click();
    await expect(page.getByRole("radio", { name: "Dark" })).toBeChecked();
    await settings.click();
    await expect(timer).toBeChecked();
  }
});

/** Sends all events at once: on a busy machine, waiting for responses would make two single taps. */
async function doubleTap(page: Page, place: { x: number; y: number }) {
  const browser = await page.context().newCDPSession(page);
  const down = () => browser.send("Input.dispatchTouchEvent", { type: "touchStart", touchPoints: [place] });
  const up = () => browser.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [] });
  await Promise.all([down(), up(), down(), up()]);
}

/** Like on a slow phone, the response to the next tap takes longer than a double tap. */
const respondSlowly = (page: Page) =>
  page.evaluate(() => {
    const wait = () => {
      const end = performance.now() + 400;
      while (performance.now() < end);
    };
    window.addEventListener("click", wait, { capture: true, once: true });
  });

test("a double tap does not press what it has opened, and toasts cover no buttons", async ({ page }) => {
  await openHome(page);
  await page.getByRole("button", { name: "Me", exact: true }).click();
  await page.getByRole("button", { name: "Settings" }).click();
  const mode = page.getByRole("button", { name: "Interaction Mode" });
  const { x, y } = await standing(mode);
  const tapMode = page.getByRole("radio", { name: "Tap bottom action buttons" });
  for (const [reducedMotion, isSlow] of [
    ["reduce", false],
    ["no-preference", false],
    ["reduce", true],
  ] as const) {
    await page.emulateMedia({ reducedMotion });
    if (isSlow) await respondSlowly(page);
    await doubleTap(page, { x: x + 90, y: y + 20 });
    await tapMode.tap();
    await expect(page.getByRole("dialog")).toBeHidden();
  }
  await page.goBack();
  await page.goBack();
  await page.getByRole("button", { name: "Games", exact: true }).click();
  await page.getByRole("button", { name: "Start a game" }).click();
  await page.getByRole("button", { name: "Room" }).press("Enter");
  const message = await page.getByText("Rooms are not available yet").boundingBox();
  const centre = await page.getByRole("button", { name: "Start a game" }).boundingBox();
  expect(message!.y + message!.height).toBeLessThan(centre!.y);
});

test("a double tap does not close what it has opened, even if the second tap arrives late", async ({
  page,
}) => {
  await openHome(page);
  await page.getByRole("button", { name: "Me", exact: true }).click();
  await page.getByRole("button", { name: "Settings" }).click();
  const { centre } = await standing(page.getByRole("button", { name: "Interaction Mode" }));
  const tapMode = page.getByRole("radio", { name: "Tap bottom action buttons" });
  await tapTwice(page, centre, () => standing(tapMode));
  await tapMode.tap();
  await expect(page.getByRole("dialog")).toBeHidden();
});

test("a double tap on a game mode selects it, and does not pay for a match", async ({ page }) => {
  await openHome(page);
  await page.getByRole("button", { name: "Games", exact: true }).tap();
  const { centre } = await standing(page.getByRole("button", { name: "Survival" }));
  await tapTwice(page, centre, () =>
    expect(page.getByRole("button", { name: /Survival.*Play/ })).toBeVisible(),
  );
  // A match would open a dialog over it.
  await page.getByRole("button", { name: "Roulette" }).tap();
  await expect(page.getByRole("button", { name: /Roulette.*Play/ })).toBeVisible();
});

test('a double tap on "Next" skips no step of the study guide', async ({ page }) => {
  await openHome(page);
  await page.getByRole("button", { name: "Me", exact: true }).tap();
  await page.getByRole("button", { name: "Help" }).tap();
  const step = (number: number) => page.getByRole("button", { name: `Step ${number}` });
  const { centre } = await standing(page.getByRole("button", { name: "Next", exact: true }));
  await tapTwice(page, centre, () => expect(step(2)).toHaveAttribute("aria-current", "step"));
  await page.getByRole("button", { name: "Previous", exact: true }).tap();
  await expect(step(1)).toHaveAttribute("aria-current", "step");
});

test("two quick taps on a stepper count twice, also the first ones in a form", async ({ page }) => {
  await openHome(page);
  await page.getByRole("button", { name: "Library", exact: true }).tap();
  await page.getByRole("button", { name: "Create Deck" }).first().tap();
  const { centre } = await standing(page.getByRole("button", { name: "New Cards / Day: Less" }));
  const newCards = page.getByRole("textbox", { name: "New Cards / Day" });
  // The first change also makes the page ask before it closes.
  await tapTwice(page, centre, () => expect(newCards).toHaveValue("19"));
  await expect(newCards).toHaveValue("18");
});

test("a key that is pressed twice opens one page, and going back focuses its button", async ({ page }) => {
  await openHome(page);
  await page.getByRole("button", { name: "Me", exact: true }).click();
  const settings = page.getByRole("button", { name: "Settings" });
  await settings.focus();
  await page.keyboard.press("Enter");
  await page.keyboard.press("Enter");
  await expect(page.getByRole("heading", { name: "Settings", exact: true })).toBeFocused();
  await page.goBack();
  await expect(settings).toBeFocused();
});

test("a dialog that the menu has opened returns the focus to the centre button", async ({ page }) => {
  await openHome(page);
  const create = page.getByRole("button", { name: "Create", exact: true });
  await create.press("Enter");
  await page.getByRole("button", { name: "AI Cards" }).press("Enter");
  await expect(page.getByRole("dialog")).toBeVisible();
  await page.keyboard.press("Escape");
  await expect(create).toBeFocused();
});

test("the back button closes the menu, returns home from other tabs, and only then leaves the app", async ({
  page,
}) => {
  await openHome(page);
  const current = page.locator("[aria-current=page]");
  for (const tab of ["Library", "Me"]) await page.getByRole("button", { name: tab, exact: true }).click();
  await page.getByRole("button", { name: "Settings" }).click();
  await page.goBack();
  await expect(current).toHaveAccessibleName("Me");
  await page.goBack();
  await expect(current).toHaveAccessibleName("Home");
  await page.getByRole("button", { name: "Create", exact: true }).click();
  await page.goBack();
  await expect(page.getByRole("button", { name: "Import", exact: true })).toBeHidden();
  await expect(current).toHaveAccessibleName("Home");
  await page.goBack();
  expect(page.url()).toBe("about:blank");
});

test("what opens after the back button, without a touch, adds no entry to the history", async ({ page }) => {
  await openHome(page);
  await page.getByRole("button", { name: "Create", exact: true }).tap();
  await page.locator("[data-entry]", { hasText: "Create Deck" }).tap();
  await page.getByLabel("Deck Name").fill("Verbs");
  const readHistory = () =>
    page.evaluate(() => [navigation.currentEntry?.index, ...navigation.entries().map(({ key }) => key)]);
  const history = await readHistory();
  // Browsers would skip a new entry, so that the next step back would leave the app, and lose the input.
  for (const _step of [1, 2]) {
    await page.goBack();
    await expect(page.getByText("Save your changes?")).toBeVisible();
    await expect.poll(readHistory).toEqual(history);
    await page.goBack();
    await expect(page.getByText("Save your changes?")).toBeHidden();
    await expect(page.getByLabel("Deck Name")).toHaveValue("Verbs");
    await expect.poll(readHistory).toEqual(history);
  }
  // As after a tap on the study reminder.
  await page.evaluate(() =>
    navigator.serviceWorker.dispatchEvent(new MessageEvent("message", { data: "study" })),
  );
  const todaysCards = page.getByRole("heading", { name: "Today's cards" });
  await expect(todaysCards).toBeVisible();
  await expect.poll(readHistory).toEqual(history);
  await page.goBack();
  await expect(todaysCards).toBeHidden();
  await expect(page.getByLabel("Deck Name")).toHaveValue("Verbs");
});

test("with a screen reader, which only sends clicks, each step back closes one page", async ({ page }) => {
  await openHome(page);
  const open = (name: string) => page.getByRole("button", { name }).dispatchEvent("click");
  const settings = page.getByRole("heading", { name: "Settings", exact: true });
  await page.getByRole("button", { name: "Me", exact: true }).click();
  await open("Settings");
  await expect(settings).toBeFocused();
  await page.goBack();
  await expect(settings).toBeHidden();
  await open("Settings");
  await expect(settings).toBeFocused();
  await open("Text to Speech");
  const speech = page.getByRole("heading", { name: "Text to Speech", exact: true });
  await expect(speech).toBeFocused();
  await page.goBack();
  await expect(speech).toBeHidden();
  await expect(settings).toBeVisible();
});

test("the app starts at its first history entry in a tab that the browser has closed and restored", async ({
  page,
}) => {
  // Chromium then refuses the keys of all earlier entries.
  await page.addInitScript(() => {
    if (window !== top) return;
    navigation.traverseTo = () => {
      const committed = Promise.reject(new DOMException("Invalid key", "InvalidStateError"));
      return { committed, finished: committed };
    };
  });
  await openHome(page);
  await page.getByRole("button", { name: "Library", exact: true }).tap();
  await page.waitForFunction(() => navigation.currentEntry?.index === 1);
  await page.reload();
  // Otherwise, the next steps back would load the app again, and lose what was typed.
  await page.waitForFunction(() => navigation.currentEntry?.index === 0);
});

test("on the games tab, the menu offers games, and tells which are not available yet", async ({ page }) => {
  await openHome(page);
  await page.getByRole("button", { name: "Games", exact: true }).click();
  await page.getByRole("button", { name: "Start a game" }).click();
  const room = page.getByRole("button", { name: "Room" });
  await expect(room).toBeInViewport({ ratio: 1 });
  const { centre } = await standing(room);
  await page.touchscreen.tap(centre.x, centre.y);
  await expect(page.getByText("Rooms are not available yet")).toBeVisible();
  await page.getByRole("button", { name: "Home", exact: true }).click();
  await expect(page.getByRole("button", { name: "Create", exact: true })).toBeVisible();
});

test("a deck created from the centre menu opens, ready for its first card", async ({ page }) => {
  await openHome(page);
  await page.getByRole("button", { name: "Create", exact: true }).click();
  await page.getByRole("navigation").getByRole("button", { name: "Create Deck" }).press("Enter");
  await page.getByLabel("Deck Name").fill("Rivers");
  await page.getByRole("button", { name: "Save Deck Settings" }).click();
  await expect(page.getByRole("heading", { name: "Rivers" })).toBeVisible();
  await page.getByRole("button", { name: "New Card" }).last().click();
  await expect(page.getByRole("button", { name: "Deck Rivers" })).toBeVisible();
});

test("a page that loads late gets the focus on its title", async ({ page }) => {
  let release = () => {};
  const released = new Promise<void>((resolve) => {
    release = resolve;
  });
  await page.route("**/assets/DeckOptionsPage-*.js", (route) => released.then(() => route.continue()));
  await openHome(page);
  await page.getByRole("button", { name: "Create", exact: true }).click();
  await page.getByRole("button", { name: "Create Deck" }).press("Enter");
  await expect(page.getByRole("button", { name: "Home", exact: true })).toBeHidden();
  release();
  await expect(page.getByRole("heading", { name: "Create Deck" })).toBeFocused();
});

test("a page that cannot be loaded shows an error, and the rest of the app works", async ({ page }) => {
  await page.route("**/assets/MeTabPage-*.js", (route) => route.abort());
  await page.route("**/assets/DeckOptionsPage-*.js", (route) => route.abort());
  // A closing page still contains its text for a moment.
  const failures = page.getByText("Load failed").filter({ visible: true });
  await openHome(page);
  await page.getByRole("button", { name: "Me", exact: true }).click();
  await expect(failures).toHaveCount(1);
  await page.getByRole("button", { name: "Create", exact: true }).click();
  await page.getByRole("button", { name: "Create Deck" }).press("Enter");
  await expect(page.getByText("Load failed")).toHaveCount(2);
  await page.getByRole("button", { name: "Back" }).click();
  await page.getByRole("button", { name: "Home", exact: true }).click();
  await expect(failures).toHaveCount(0);

  await page.unrouteAll();
  await page.getByRole("button", { name: "Me", exact: true }).click();
  await page.getByRole("button", { name: "Retry" }).click();
  await expect(failures).toHaveCount(0);
  await page.getByRole("button", { name: "Me", exact: true }).click();
  await expect(page.getByRole("button", { name: "Settings" })).toBeVisible();
});

for (const [what, change, notice] of [
  ["without https", "window.isSecureContext = false", "Please open this page over https"],
  ["without private files", "delete window.FileSystemFileHandle", "This browser can't save your cards"],
  [
    "in a private window",
    "StorageManager.prototype.getDirectory = () => Promise.reject(new DOMException('', 'SecurityError'))",
    "This browser can't save your cards",
  ],
  ["in an old browser", "delete Array.prototype.toSorted", "This browser is too old"],
] as const)
  test(`a page ${what} explains what to do`, async ({ page }) => {
    await page.addInitScript(
      `Object.defineProperty(window, "isSecureContext", { value: true, writable: true }); ${change}`,
    );
    await page.goto("/");
    await expect(page.getByRole("heading", { name: notice })).toBeVisible();
  });
