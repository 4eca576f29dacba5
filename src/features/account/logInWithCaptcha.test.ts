import { expect, it, vi } from "vitest";
import { CaptchaRequiredException } from "../../core/net/AuthRepository";
import { logInWithCaptcha } from "./logInWithCaptcha";

const captchaRequired = new CaptchaRequiredException("token", { zh: "", en: "" });

it("sends the ticket of a solved captcha with the next attempt", async () => {
  const logIn = vi.fn().mockRejectedValueOnce(captchaRequired).mockResolvedValueOnce(undefined);
  expect(await logInWithCaptcha({ logIn, solveCaptcha: async (token) => `ticket for ${token}` })).toBe(
    "loggedIn",
  );
  expect(logIn.mock.calls).toEqual([[undefined], ["ticket for token"]]);
});

it("shows no captcha after the last attempt, nor after a cancelled one", async () => {
  const logIn = vi.fn().mockRejectedValue(captchaRequired);
  const solveCaptcha = vi.fn(async () => "ticket" as string | undefined);
  expect(await logInWithCaptcha({ logIn, solveCaptcha })).toBe("refused");
  expect(solveCaptcha).toHaveBeenCalledTimes(2);
  solveCaptcha.mockResolvedValue(undefined);
  expect(await logInWithCaptcha({ logIn, solveCaptcha })).toBe("cancelled");
  expect(solveCaptcha).toHaveBeenCalledTimes(3);
});
