import { useRef } from "react";
import { appVersion } from "../../core/appVersion";
import { useAtomValue } from "../../core/state/atom";
import { clockProvider } from "../../core/state/services";
import { commonTexts } from "../../core/ui/commonTexts";
import { useNavigator } from "../../core/ui/navigator/navigatorProvider";
import { useLanguage, useText } from "../../core/ui/useText";
import { EnvironmentInfoDialog } from "./EnvironmentInfoDialog";
import { texts } from "./texts";

declare const __REGISTRATION__: { readonly number: string; readonly address: string };

const maxPauseMs = 2000;

/** Year, name, version, and in China the site's registration number. Three quick taps show build details. */
export function AboutFooter() {
  const say = useText();
  const navigator = useNavigator();
  const clock = useAtomValue(clockProvider);
  const taps = useRef({ count: 0, last: 0 });
  const tap = () => {
    const now = clock.now();
    const { count, last } = taps.current;
    const next = now - last > maxPauseMs ? 1 : count + 1;
    taps.current = { count: next % 3, last: now };
    if (next === 3) navigator.showDialog((close) => <EnvironmentInfoDialog onClose={() => close()} />);
  };
  const language = useLanguage();
  const year = new Date(clock.now()).getFullYear();
  return (
    <footer className="text-center">
      <button type="button" onClick={tap} className="min-h-11 px-4 text-muted text-xs">
        {say(texts.notice(year, say(commonTexts.productName), appVersion))}
      </button>
      {language === "zh" && __REGISTRATION__.number && (
        <a
          href={__REGISTRATION__.address}
          target="_blank"
          rel="noopener noreferrer"
          className="mx-auto flex min-h-11 w-fit items-center px-4 text-muted text-xs"
        >
          {__REGISTRATION__.number}
        </a>
      )}
    </footer>
  );
}
