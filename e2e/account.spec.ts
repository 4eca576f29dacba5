import { type Browser, expect, type Page, type Route, test } from "@playwright/test";
import { skipWelcome } from "./skipWelcome";
import { standing } from "./standing";
import { tapTwice } from "./tapTwice";

const meTab = (page: Page) => page.getByRole("button", { name: "Me", exact: true });
const loginPageButton = (page: Page) => page.getByRole("button", { name: "Log in", exact: true });
const logInButton = (page: Page) => page.getByRole("button", { name: "Log In", exact: true });
const profile = (page: Page) => page.getByRole("button", { name: "Account Profile" });

let nameCount = 0;
const newName = () => `person${test.info().parallelIndex}_${Date.now() % 1e6}_${nameCount++}`;

async function openMe(page: Page) {
  await skipWelcome(page);
  await page.goto("/");
  await meTab(page).click();
}

async function fill(page: Page, username: string, password: string) {
  await page.getByPlaceholder("Enter your username").last().fill(username);
  await page.getByPlaceholder("Enter your password").last().fill(password);
}

async function fillSignUp(page: Page, username: string) {
  await loginPageButton(page).click();
  await page.getByRole("button", { name: "Sign up", exact: true }).click();
  await expect(page.getByText("Create your account")).toBeVisible();
  await fill(page, username, "secret1");
  await page.getByRole("checkbox").last().check();
}

async function signUp(page: Page, username: string) {
  await fillSignUp(page, username);
  await page.getByRole("button", { name: "Sign Up", exact: true }).click();
  await expect(profile(page)).toBeVisible();
}

async function signOut(page: Page) {
  await profile(page).click();
  await page.getByRole("button", { name: "Log Out Current Account" }).click();
  await page.getByRole("dialog").getByRole("button", { name: "Log Out" }).click();
  await expect(page.getByText("Logged out successfully")).toBeVisible();
}

/** Finds the gap by its bright edge beside the dark inside. Returns its position from 0 to 1. */
function findGap(page: Page): Promise<number> {
  return page.getByRole("dialog").evaluate(async (dialog) => {
    const [picture, tile] = [...dialog.querySelectorAll("img")] as [HTMLImageElement, HTMLImageElement];
    await picture.decode();
    const { naturalWidth: width, naturalHeight: height } = picture;
    const canvas = new OffscreenCanvas(width, height).getContext("2d")!;
    canvas.drawImage(picture, 0, 0);
    const { data } = canvas.getImageData(0, 0, width, height);
    const light = (x: number, y: number) => data[(y * width + x) * 4]! + data[(y * width + x) * 4 + 1]!;
    const top = Math.round((Number.parseFloat(tile.style.top) / 100) * height);
    const travel = width - tile.naturalWidth;
    const rimAt = (x: number) => {
      let sum = 0;
      for (let y = top + 20; y < top + 50; y++) sum += light(x + 4, y) - light(x + 9, y);
      return sum;
    };
    const places = Array.from({ length: travel }, (_, x) => x);
    return places.reduce((best, x) => (rimAt(x) > rimAt(best) ? x : best), 60) / travel;
  });
}

async function slideWithThumb(page: Page, share: number) {
  const { x, y, width } = await standing(page.getByRole("slider"));
  const phone = await page.context().newCDPSession(page);
  const touch = (type: "touchStart" | "touchMove" | "touchEnd", at?: number) =>
    phone.send("Input.dispatchTouchEvent", {
      type,
      touchPoints: at === undefined ? [] : [{ x: x + 22 + at * (width - 44), y: y + 22 }],
    });
  await touch("touchStart", 0);
  for (const part of [0.3, 0.7, 1]) await touch("touchMove", share * part);
  await touch("touchEnd");
}

async function slideWithKeys(page: Page, share: number) {
  const slider = page.getByRole("slider");
  await slider.focus();
  for (let moved = 0; moved < share * 240 - 1; moved += 2) await slider.press("ArrowRight");
  await slider.press("Enter");
}

test("a learner registers, enters wrong passwords, and solves the captcha", async ({ page, context }) => {
  const name = newName();
  await openMe(page);
  await signUp(page, name);
  await signOut(page);
  for (const slide of [slideWithThumb, slideWithKeys]) {
    await loginPageButton(page).click();
    await fill(page, name, "wrong password");
    await logInButton(page).click();
    await expect(page.getByText("Please check and agree")).toBeVisible();
    await page.getByRole("checkbox").last().check();
    for (let time = 0; time < 3; time++) {
      await expect(logInButton(page)).toBeEnabled();
      await logInButton(page).click();
      await expect(page.getByText("Wrong username or password")).toBeVisible();
      await expect(page.getByText("Wrong username or password")).toBeHidden();
    }
    await fill(page, name, "secret1");
    await logInButton(page).click();
    await expect(page.getByRole("dialog", { name: "Complete the picture" })).toBeVisible();
    await expect(page.getByRole("slider")).toBeVisible();
    // The dialog cannot be closed during the check.
    const checkRequest = new Promise<Route>((resolve) => page.route("**/captcha/verify", resolve));
    await slide(page, 0.5);
    const route = await checkRequest;
    await page.goBack();
    await expect(page.getByRole("slider", { disabled: true })).toBeVisible();
    await context.setOffline(true);
    await route.abort();
    await page.unroute("**/captcha/verify");
    const reload = page.getByRole("button", { name: "Reload" });
    await expect(reload).toBeVisible();
    await context.setOffline(false);
    await reload.click();
    await expect(page.getByRole("slider")).toBeVisible();
    // `findGap` sometimes picks another edge. Then the dialog shows a new picture.
    for (let hasPassed = false; !hasPassed; ) {
      await expect(page.getByRole("slider", { disabled: false })).toBeVisible();
      const place = await findGap(page);
      const checked = page.waitForResponse("**/captcha/verify");
      await slide(page, place);
      hasPassed = (await (await checked).json()).data?.passed;
    }
    await expect(page.getByText("Login successful")).toBeVisible();
    await signOut(page);
  }
});

test("a weak network neither signs the learner out nor loses typed text", async ({ page, context }) => {
  const name = newName();
  await page.clock.install();
  await openMe(page);
  await fillSignUp(page, name);
  await context.setOffline(true);
  const signUpButton = page.getByRole("button", { name: "Sign Up", exact: true });
  await signUpButton.click();
  await expect(page.getByText("No connection to the server")).toBeVisible();
  await context.setOffline(false);
  await signUpButton.click();
  await expect(profile(page)).toBeVisible();

  // The access token has expired, and cannot be refreshed without a network.
  await page.clock.fastForward("02:00:00");
  await profile(page).click();
  await page.getByRole("button", { name: "Change Password" }).click();
  await page.getByLabel("New Password", { exact: true }).fill("secret2");
  await page.getByLabel("Confirm New Password").fill("secret2");
  await context.setOffline(true);
  await page.getByRole("button", { name: "Confirm" }).click();
  await expect(page.getByText("No connection to the server")).toBeVisible();
  await context.setOffline(false);
  await page.getByRole("button", { name: "Confirm" }).click();
  await expect(page.getByText("Password changed successfully")).toBeVisible();

  await page.route("**/api/**", (route) => route.abort());
  await page.reload();
  await meTab(page).click();
  await expect(profile(page)).toBeVisible();
  await signOut(page);
  await expect(loginPageButton(page)).toBeVisible();
});

test("a new account exists even if the login after the registration fails", async ({ page }) => {
  const name = newName();
  await openMe(page);
  await page.route("**/auth/login", (route) => route.abort());
  await fillSignUp(page, name);
  await page.getByRole("button", { name: "Sign Up", exact: true }).click();
  await expect(page.getByText("No connection to the server")).toBeVisible();
  await expect(page.getByText("Welcome back to")).toBeVisible();
  // The registration page may still be closing.
  await expect(page.getByPlaceholder("Enter your username").first()).toHaveValue(name);
});

test("a double tap on the link to the login does not return to the registration", async ({ page }) => {
  await skipWelcome(page);
  await page.goto("/");
  await page.getByRole("button", { name: "Create", exact: true }).tap();
  await page.getByRole("button", { name: "AI Cards" }).press("Enter");
  await page.getByRole("button", { name: "Go to Login" }).tap();
  await expect(page.getByText("Create your account")).toBeVisible();
  const { centre } = await standing(loginPageButton(page));
  await tapTwice(page, centre, () => expect(page.getByText("Welcome back to")).toBeVisible());
  // The registration would cover it.
  await logInButton(page).tap();
  await expect(page.getByText("Create your account")).toBeHidden();
});

async function newPhone(browser: Browser) {
  const phone = await browser.newContext({
    serviceWorkers: "block",
    baseURL: test.info().project.use.baseURL,
  });
  return phone.newPage();
}

test("two phones have separate accounts, and an expired login is reported once", async ({ browser }) => {
  const [first, second] = [await newPhone(browser), await newPhone(browser)];
  const [name, other] = [newName(), newName()];
  await openMe(first);
  await signUp(first, name);
  await openMe(second);
  await signUp(second, other);
  await profile(first).click();
  await expect(first.getByRole("button", { name: `Nickname ${name}` })).toBeVisible();
  await expect(first.getByText(other)).toBeHidden();

  // The second phone signs in to the first account, too, and changes its password.
  await signOut(second);
  await loginPageButton(second).click();
  await fill(second, name, "secret1");
  await second.getByRole("checkbox").last().check();
  await logInButton(second).click();
  await profile(second).click();
  await second.getByRole("button", { name: "Change Password" }).click();
  await second.getByLabel("New Password", { exact: true }).fill("secret2");
  await second.getByLabel("Confirm New Password").fill("secret2");
  await second.getByRole("button", { name: "Confirm" }).click();
  await expect(second.getByText("Password changed successfully")).toBeVisible();

  // An hour later, the first phone sends a token that is no longer valid.
  await first.route("**/app/user/info", (route) => route.fulfill({ status: 401 }));
  await first.reload();
  await expect(first.getByText("Your login has expired")).toBeVisible();
  await expect(first.getByText("Welcome back to")).toBeHidden();
  await meTab(first).click();
  await expect(loginPageButton(first)).toBeVisible();
});

test("the agreements open in the learner's language, or show an error", async ({ page }) => {
  await openMe(page);
  await loginPageButton(page).click();
  await page.getByRole("button", { name: "Terms of Service" }).click();
  await expect(page.getByRole("dialog")).toContainText("What you create is yours");
  await page.getByRole("button", { name: "Got it" }).click();
  await page.getByRole("button", { name: "Back" }).click();
  await page.route("**/markdown/**", (route) => route.abort());
  await page.getByRole("button", { name: "Agreement" }).click();
  await expect(page.getByText("Failed to load agreement document")).toBeVisible();
  await page.unroute("**/markdown/**");
  await page.getByRole("button", { name: "Retry" }).click();
  await expect(page.getByText("What you create is yours")).toBeVisible();
  await page.getByRole("radio", { name: "Third-Party SDKs" }).click();
  await expect(page.getByText("Open-source components")).toBeVisible();
});
