import { expect, it, vi } from "vitest";
import { CaptchaRequiredException } from "../../core/net/AuthRepository";
import { logInAsPerson } from "./logInAsPerson";

const demand = new CaptchaRequiredException("token", { zh: "", en: "" });

it("takes the ticket of a solved captcha to the next attempt", async () => {
  const logIn = vi.fn().mockRejectedValueOnce(demand).mockResolvedValueOnce(undefined);
  expect(await logInAsPerson({ logIn, solveCaptcha: async (token) => `ticket for ${token}` })).toBe(
    "loggedIn",
  );
  expect(logIn.mock.calls).toEqual([[undefined], ["ticket for token"]]);
});

it("asks for no captcha that it would not use, and for none after a cancelled one", async () => {
  const logIn = vi.fn().mockRejectedValue(demand);
  const solveCaptcha = vi.fn(async () => "ticket" as string | undefined);
  expect(await logInAsPerson({ logIn, solveCaptcha })).toBe("refused");
  expect(solveCaptcha).toHaveBeenCalledTimes(2);
  solveCaptcha.mockResolvedValue(undefined);
  expect(await logInAsPerson({ logIn, solveCaptcha })).toBe("cancelled");
  expect(solveCaptcha).toHaveBeenCalledTimes(3);
});
