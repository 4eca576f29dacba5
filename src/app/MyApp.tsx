import { useMemo } from "react";
import { appDatabaseProvider } from "../core/db/appDatabaseProvider";
import { DatabaseError } from "../core/db/DatabaseError";
import { StartupTrace } from "../core/StartupTrace";
import { useAtom, useAtomValue } from "../core/state/atom";
import { OnboardingCompletedNotifier } from "../core/state/OnboardingCompletedNotifier";
import { ToastHost } from "../core/ui/AppToastView";
import { NavigatorView } from "../core/ui/NavigatorView";
import { navigatorProvider } from "../core/ui/navigatorProvider";
import { collectionFailureProvider } from "./collectionFailureProvider";
import { HomeShell } from "./HomeShell";
import { pages } from "./pages";
import { StartNotice } from "./StartNotice";
import { useAppearance } from "./useAppearance";

/** The root of all screens: appearance, navigator, toasts. */
export function MyApp() {
  StartupTrace.markOnce("myapp.build", "MyApp 开始构建");
  useAppearance();
  const navigator = useAtomValue(navigatorProvider);
  const database = useAtomValue(appDatabaseProvider);
  const [failure, setFailure] = useAtom(collectionFailureProvider);
  const isOnboarded = useAtomValue(OnboardingCompletedNotifier);
  StartupTrace.markOnce("myapp.providers", "主题/语言/引导态就绪");
  const home = useMemo(() => <HomeShell />, []);
  void isOnboarded;

  if (failure !== undefined) {
    const retry = () =>
      database.reopen().then(
        () => setFailure(undefined),
        (error) => setFailure(error),
      );
    const isDamaged = failure instanceof DatabaseError && failure.trouble === "damaged";
    return <StartNotice kind={isDamaged ? "damaged" : "failed"} error={failure} onRetry={retry} />;
  }
  return (
    <>
      <NavigatorView navigator={navigator} screens={pages} home={home} />
      <ToastHost />
    </>
  );
}
