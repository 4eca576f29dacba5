import type { ComponentType } from "react";
import DocumentIcon from "~icons/material-symbols/contract-outline-rounded";
import HelpIcon from "~icons/material-symbols/help-outline-rounded";
import SupportIcon from "~icons/material-symbols/support-agent";
import UpdateIcon from "~icons/material-symbols/system-update-outline-rounded";
import { useAtomValue, useStore } from "../../core/state/atom";
import type { Container } from "../../core/state/createContainer";
import type { Text } from "../../core/text/Text";
import type { Navigator } from "../../core/ui/navigator/Navigator";
import { useNavigator } from "../../core/ui/navigator/navigatorProvider";
import { useText } from "../../core/ui/useText";
import { Spinner } from "../../core/ui/widgets/Button";
import { policyDocumentsPage } from "../../features/account/agreement/pages";
import { studyQuickGuidePage } from "../../features/study/pages";
import { feedbackHubPage } from "../../features/support/pages";
import { checkManually, isUpdateAwaited } from "../../features/support/update/checkForUpdate";
import { texts } from "./texts";

interface QuickEntry {
  Icon: ComponentType;
  label: Text;
  open(navigator: Navigator, container: Container): void;
}

const entries: readonly QuickEntry[] = [
  { Icon: HelpIcon, label: texts.help, open: (navigator) => navigator.push(studyQuickGuidePage) },
  {
    Icon: SupportIcon,
    label: texts.feedback,
    open: (navigator) => navigator.push(feedbackHubPage, {}),
  },
  {
    Icon: DocumentIcon,
    label: texts.agreements,
    open: (navigator) => navigator.push(policyDocumentsPage, {}),
  },
  {
    Icon: UpdateState,
    label: texts.update,
    open: (_navigator, container) => container.set(checkManually),
  },
];

/** Spins while the app checks for an update. On a weak network, that takes longer than a toast is visible. */
function UpdateState() {
  return useAtomValue(isUpdateAwaited) ? <Spinner /> : <UpdateIcon />;
}

export function MeQuickEntries() {
  const say = useText();
  const navigator = useNavigator();
  const container = useStore();
  return (
    <nav className="flex">
      {entries.map(({ Icon, label, open }) => (
        <button
          key={label.en}
          type="button"
          onClick={() => open(navigator, container)}
          className="flex min-w-0 flex-1 flex-col items-center gap-1.5 rounded-2xl py-2 text-center transition duration-150 active:scale-95"
        >
          <span
            aria-hidden
            className="flex size-11 items-center justify-center rounded-full border border-brand/20 bg-brand-soft text-brand text-xl"
          >
            <Icon />
          </span>
          <span className="max-w-full px-1 font-medium text-[min(0.75rem,3.6vw)] text-muted leading-snug">
            {say(label)}
          </span>
        </button>
      ))}
    </nav>
  );
}
