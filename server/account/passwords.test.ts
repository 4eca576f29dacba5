import { expect, it } from "vitest";
import { isPassword } from "./passwords";

it("verifies a hash from an earlier version, in whichever Unicode form the password is typed", async () => {
  const stored = "scrypt$8$MDEyMzQ1Njc4OWFiY2RlZg==$OznaJ8PSwExPLgkxTlNQvSdGqcAZG8wrHcgwtEP38T0=";
  const typed = ["Zoë 密码", "Zoe\u0308 密码", "Zoe 密码"];
  expect(await Promise.all(typed.map((password) => isPassword(password, stored)))).toEqual([
    true,
    true,
    false,
  ]);
});
