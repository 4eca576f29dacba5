import { logIn } from "../../core/net/AuthNotifier";
import type { Credentials } from "../../core/net/AuthRepository";
import { useSetAtom } from "../../core/state/atom";
import { AppToast } from "../../core/ui/AppToast";
import { useNavigator } from "../../core/ui/navigator/navigatorProvider";
import { useClosePage } from "../../core/ui/navigator/useClosePage";
import { showCaptchaDialog } from "./captcha/showCaptchaDialog";
import { logInWithCaptcha } from "./logInWithCaptcha";
import { texts } from "./texts";

/**
 * Returns a function that signs in, with the captchas that the server asks for. It returns false if the
 * learner or the server has given up on a captcha, after a message about it. If the learner has left the
 * page, it shows neither captcha nor message.
 */
export function useLogin(): (credentials: Credentials) => Promise<boolean> {
  const attempt = useSetAtom(logIn);
  const navigator = useNavigator();
  const close = useClosePage();
  const isHere = () => navigator.getLayers().some((layer) => layer.isOpen && layer.close === close);
  return async (credentials) => {
    const end = await logInWithCaptcha({
      logIn: (ticket) => attempt(credentials, ticket),
      solveCaptcha: async (token) => (isHere() ? showCaptchaDialog(navigator, token) : undefined),
    });
    if (end === "cancelled" && isHere()) AppToast.info(texts.captchaCancelled);
    if (end === "refused" && isHere()) AppToast.error(texts.captchaGivenUp);
    return end === "loggedIn";
  };
}
