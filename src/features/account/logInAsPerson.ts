import { CaptchaRequiredException } from "../../core/net/AuthRepository";

interface LoginSteps {
  /** Fails with a `CaptchaRequiredException` where the server first wants to see a person. */
  logIn(ticket?: string): Promise<void>;
  /** Gives the ticket of a solved captcha, or nothing when the learner cancels it. */
  solveCaptcha(captchaToken: string): Promise<string | undefined>;
}

const attempts = 3;

/** Signs in, solving captchas on the way. Every other failure is the caller's. */
export async function logInAsPerson({
  logIn,
  solveCaptcha,
}: LoginSteps): Promise<"loggedIn" | "cancelled" | "refused"> {
  let ticket: string | undefined;
  for (let attempt = 1; ; attempt++) {
    try {
      await logIn(ticket);
      return "loggedIn";
    } catch (error) {
      if (!(error instanceof CaptchaRequiredException)) throw error;
      // A captcha whose ticket would never be sent is not asked for.
      if (attempt === attempts) return "refused";
      ticket = await solveCaptcha(error.captchaToken);
      if (!ticket) return "cancelled";
    }
  }
}
