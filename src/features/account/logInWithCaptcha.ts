import { CaptchaRequiredException } from "../../core/net/AuthRepository";

interface LoginSteps {
  /** Throws a `CaptchaRequiredException` if the server asks for a captcha first. */
  logIn(ticket?: string): Promise<void>;
  /** Returns the ticket of a solved captcha, or `undefined` if the learner cancels. */
  solveCaptcha(captchaToken: string): Promise<string | undefined>;
}

const maxAttempts = 3;

/** Signs in, and shows a captcha each time the server asks for one. Throws all other errors. */
export async function logInWithCaptcha({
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
      // There is no further attempt that could send a ticket.
      if (attempt === maxAttempts) return "refused";
      ticket = await solveCaptcha(error.captchaToken);
      if (!ticket) return "cancelled";
    }
  }
}
