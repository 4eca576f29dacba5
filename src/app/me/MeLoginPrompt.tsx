import { loginPage } from "../../core/net/loginPage";
import { useNavigator } from "../../core/ui/navigator/navigatorProvider";
import { useText } from "../../core/ui/useText";
import { Button } from "../../core/ui/widgets/Button";
import { texts } from "./texts";

export function MeLoginPrompt() {
  const say = useText();
  const navigator = useNavigator();
  return (
    <section className="text-center">
      <Button wide onClick={() => navigator.push(loginPage)}>
        {say(texts.logIn)}
      </Button>
      <p className="mt-2.5 font-medium text-muted text-xs">{say(texts.logInSlogan)}</p>
    </section>
  );
}
