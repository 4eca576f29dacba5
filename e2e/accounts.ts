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

const newPerson = (name: string): Person => ({
  username: `${name}${Math.floor(Math.random() * 1e9)}`,
  password: "secret1",
});

const signUpForm = (page: Page) => page.getByText("Create your account");

/** Opens the form for a registration or a login. Phones without an earlier account show the first one. */
async function openForm(page: Page, form: Locator, link: string) {
  await expect(signUpForm(page).or(button(page, "Log In")).first()).toBeVisible();
  if (!(await form.isVisible())) await button(page, link).click();
  await expect(form).toBeVisible();
}

/** Registers on the page that asks for an account. */
export async function signUp(page: Page): Promise<Person> {
  const person = newPerson("new");
  await openForm(page, signUpForm(page), "Sign up");
  await fill(page, person);
  await button(page, "Sign Up").click();
  return person;
}

/** Registers from the dialog that asks guests to log in for AI. */
export async function signUpForAi(page: Page) {
  await button(page, "Go to Login").click();
  await signUp(page);
}

/** Creates an account as if on another phone. */
export async function register(context: BrowserContext, name = "anna"): Promise<Person> {
  const person = newPerson(name);
  const device = { device_id: "1", device_name: "1", os_type: "web" };
  const data = { ...person, re_password: person.password, ...device };
  expect((await context.request.post("/api/v1/auth/register", { data })).ok()).toBe(true);
  return person;
}

/** Logs in on the page that asks for an account. */
export async function logIn(page: Page, person: Person) {
  await openForm(page, button(page, "Log In"), "Log in");
  await fill(page, person);
  await button(page, "Log In").click();
}
