import type { Navigator } from "../../../core/ui/navigator/Navigator";
import { SliderCaptchaDialog } from "./SliderCaptchaDialog";

/** Returns the ticket of a solved captcha, or `undefined` if the learner cancels. */
export function showCaptchaDialog(navigator: Navigator, captchaToken: string): Promise<string | undefined> {
  return navigator.showDialog<string>(() => <SliderCaptchaDialog captchaToken={captchaToken} />, {
    isFirm: true,
  });
}
