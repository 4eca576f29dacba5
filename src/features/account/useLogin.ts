import { logIn } from "../../core/net/AuthNotifier";
import type { Credentials } from "../../core/net/AuthRepository";
import { useSetAtom } from "../../core/state/atom";
import { AppToast } from "../../core/ui/AppToast";
import { useNavigator } from "../../core/ui/navigator/navigatorProvider";
import { useClosePage } from "../../core/ui/navigator/useClosePage";
import { showCaptchaDialog } from "./captcha/showCaptchaDialog";
import { logInAsPerson } from "./logInAsPerson";
import { texts } from "./texts";

/**
 * A login with the captchas that the server may ask for. True once signed in; false where the learner or the server gave
 * up on a captcha, which has been said then. Whoever has left the page meanwhile is not bothered with either.
 */
export function useLogin(): (credentials: Credentials) => Promise<boolean> {
  const attempt = useSetAtom(logIn);
  const navigator = useNavigator();
  const close = useClosePage();
  const isHere = () => navigator.getLayers().some((layer) => layer.isOpen && layer.close === close);
  return async (credentials) => {
    const end = await logInAsPerson({
      logIn: (ticket) => attempt(credentials, ticket),
      solveCaptcha: async (token) => (isHere() ? showCaptchaDialog(navigator, token) : undefined),
    });
    if (end === "cancelled" && isHere()) AppToast.info(texts.captchaCancelled);
    if (end === "refused" && isHere()) AppToast.error(texts.captchaGivenUp);
    return end === "loggedIn";
  };
}
