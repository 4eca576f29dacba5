import { expect, it } from "vitest";
import { readSettings } from "./settings";

it.each([
  [{ PASSWORD_COST: "40" }, "PASSWORD_COST must be a whole number from 8 to 20"],
  [{ PORT: "http" }, "PORT must be a whole number from 0 to 65535"],
  [{ DATABASE_URL: "localhost" }, "DATABASE_URL must be"],
  [{ AI_URL: "example.org" }, "AI_URL must be a whole address"],
])("explains what is wrong with %o", (environment, sentence) => {
  expect(() => readSettings(environment)).toThrow(sentence);
});
