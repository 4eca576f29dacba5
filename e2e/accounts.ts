import { type BrowserContext, expect, type Locator, type Page } from "@playwright/test";

const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true });

interface Person {
  username: string;
  password: string;
}

async function fill(page: Page, { username, password }: Person) {
  await page.getByPlaceholder("Enter your username").last().fill(username);
  await page.getByPlaceholder("Enter your password").last().fill(password);
  await page.getByRole("checkbox").last().check();
}

const somebody = (name: string): Person => ({
  username: `${name}${Math.floor(Math.random() * 1e9)}`,
  password: "secret1",
});

const signUpForm = (page: Page) => page.getByText("Create your account");

/** A phone that never had an account is asked to make one, others to log in. */
async function turnTo(page: Page, form: Locator, link: string) {
  await expect(signUpForm(page).or(button(page, "Log In")).first()).toBeVisible();
  if (!(await form.isVisible())) await button(page, link).click();
  await expect(form).toBeVisible();
}

/** On the page that asks for an account. */
export async function signUp(page: Page): Promise<Person> {
  const person = somebody("new");
  await turnTo(page, signUpForm(page), "Sign up");
  await fill(page, person);
  await button(page, "Sign Up").click();
  return person;
}

/** From the question that AI asks of guests. */
export async function signUpForAi(page: Page) {
  await button(page, "Go to Login").click();
  await signUp(page);
}

/** An account that was made on another phone. */
export async function register(context: BrowserContext, name = "anna"): Promise<Person> {
  const person = somebody(name);
  const device = { device_id: "1", device_name: "1", os_type: "web" };
  const data = { ...person, re_password: person.password, ...device };
  expect((await context.request.post("/api/v1/auth/register", { data })).ok()).toBe(true);
  return person;
}

/** On the same page. */
export async function logIn(page: Page, person: Person) {
  await turnTo(page, button(page, "Log In"), "Log in");
  await fill(page, person);
  await button(page, "Log In").click();
}
