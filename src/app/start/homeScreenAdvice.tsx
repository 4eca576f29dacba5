import ShareIcon from "~icons/material-symbols/ios-share-rounded";
import { atom } from "../../core/state/atom";
import { preferenceStoreProvider } from "../../core/state/services";
import type { Navigator } from "../../core/ui/navigator/Navigator";
import { navigatorProvider } from "../../core/ui/navigator/navigatorProvider";
import { useText } from "../../core/ui/useText";
import { Button } from "../../core/ui/widgets/Button";
import { DialogBox } from "../../core/ui/widgets/DialogBox";
import { texts } from "./texts";

const key = "has_seen_home_screen_advice";

/**
 * Whether to advise installing the app. Safari and all browsers on iPhones delete the data of a page after
 * seven days without a visit.
 */
export const belongsOnHomeScreen = () =>
  "GestureEvent" in window && !window.matchMedia("(display-mode: standalone)").matches;

/** Shows the advice once. Installed apps are exempt from the deletion, but start with an empty collection. */
export const adviseHomeScreen = atom(null, (get) => {
  const store = get(preferenceStoreProvider);
  if (!belongsOnHomeScreen() || store.getBoolean(key)) return;
  store.set(key, true);
  showHomeScreenAdvice(get(navigatorProvider));
});

export function showHomeScreenAdvice(navigator: Navigator) {
  void navigator.showDialog((close) => <HomeScreenAdvice onClose={() => close()} />);
}

function HomeScreenAdvice({ onClose }: { onClose: () => void }) {
  const say = useText();
  const isPhone = navigator.maxTouchPoints > 0;
  return (
    <DialogBox
      title={say(isPhone ? texts.homeScreenTitle : texts.dockTitle)}
      actions={<Button onClick={onClose}>{say(texts.gotIt)}</Button>}
    >
      <p>{say(isPhone ? texts.homeScreenReason : texts.dockReason)}</p>
      <ol className="mt-3 flex list-decimal flex-col gap-1.5 pl-5 text-ink">
        {isPhone ? (
          <>
            <li>
              {say(texts.tapShare)} <ShareIcon className="inline size-5 align-text-bottom text-brand" />
            </li>
            <li>{say(texts.addToHomeScreen)}</li>
            <li>{say(texts.openFromThere)}</li>
          </>
        ) : (
          <>
            <li>{say(texts.addToDock)}</li>
            <li>{say(texts.openFromThere)}</li>
          </>
        )}
      </ol>
    </DialogBox>
  );
}
