import type { Navigator } from "../../../core/ui/navigator/Navigator";
import { SliderCaptchaDialog } from "./SliderCaptchaDialog";

/** Gives the ticket of a solved captcha, or nothing when the learner cancels. */
export function showCaptchaDialog(navigator: Navigator, captchaToken: string): Promise<string | undefined> {
  return navigator.showDialog<string>(() => <SliderCaptchaDialog captchaToken={captchaToken} />, {
    isFirm: true,
  });
}
