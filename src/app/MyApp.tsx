import { useEffect, useLayoutEffect, useMemo, useState } from "react";
import { appDatabaseProvider } from "../core/db/appDatabaseProvider";
import { DatabaseError } from "../core/db/engine/DatabaseError";
import { StartupTrace } from "../core/StartupTrace";
import { useAtom, useAtomValue, useSetAtom } from "../core/state/atom";
import { OnboardingCompletedNotifier } from "../core/state/OnboardingCompletedNotifier";
import { blockDoubleTap } from "../core/ui/doubleTap";
import { lazyComponent, prefetch } from "../core/ui/lazyComponent";
import { focusTitle } from "../core/ui/navigator/focusTitle";
import { ModalLayer, NavigatorView } from "../core/ui/navigator/NavigatorView";
import { navigatorProvider } from "../core/ui/navigator/navigatorProvider";
import { ToastHost } from "../core/ui/ToastHost";
import { listeningProvider } from "../features/study/readAloud/listeningProvider";
import { resetCollection } from "./bootstrap";
import { collectionFailureProvider, reopenCollection } from "./collectionFailureProvider";
import { HomeShell } from "./HomeShell";
import { FirstDeckCard } from "./home/HomeTab";
import { pages } from "./pages";
import { reportDamage } from "./reportDamage";
import { SplashScreen } from "./start/SplashScreen";
import { StartNotice } from "./start/StartNotice";
import { useAppearance } from "./useAppearance";
import { useReminderTaps } from "./useReminderTaps";

const MiniPlayerBottomBar = lazyComponent(
  async () => (await import("../features/study/readAloud/MiniPlayerBottomBar")).MiniPlayerBottomBar,
);

/** The root component of all screens. Applies the appearance, and renders the navigator and the toasts. */
export function MyApp() {
  StartupTrace.markOnce("myapp.build", "MyApp 开始构建");
  useAppearance();
  useReminderTaps();
  const navigator = useAtomValue(navigatorProvider);
  const database = useAtomValue(appDatabaseProvider);
  const [failure, setFailure] = useAtom(collectionFailureProvider);
  const retry = useSetAtom(reopenCollection);
  const onDamage = useSetAtom(reportDamage);
  const player = useAtomValue(listeningProvider);
  const isOnboarded = useAtomValue(OnboardingCompletedNotifier);
  StartupTrace.markOnce("myapp.providers", "主题/语言/引导态就绪");
  // Home fades in after the splash screen. Later starts show it at once.
  const [isEntering, setEntering] = useState(!isOnboarded);
  const home = useMemo(
    () =>
      isOnboarded ? (
        <div
          className={isEntering ? "absolute inset-0 animate-[home-in_350ms]" : "contents"}
          onAnimationEnd={({ target, currentTarget }) => {
            if (target !== currentTarget) return;
            setEntering(false);
            focusTitle(currentTarget);
          }}
        >
          <HomeShell />
        </div>
      ) : (
        <SplashScreen />
      ),
    [isOnboarded, isEntering],
  );

  // Prefetches code while a new learner reads the agreement.
  useEffect(() => {
    if (!isOnboarded) void prefetch([ModalLayer.fetch, FirstDeckCard.fetch]);
  }, [isOnboarded]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: home appears where the start button was
  useLayoutEffect(blockDoubleTap, [isOnboarded]);

  // Registered in a layout effect, before the first response of the database can arrive.
  useLayoutEffect(() => database.onDamage(onDamage), [database, onDamage]);

  if (failure !== undefined) {
    const errorKind = failure instanceof DatabaseError ? failure.kind : "other";
    const kind = errorKind === "full" || errorKind === "damaged" ? errorKind : "failed";
    const reset = () => resetCollection().catch(setFailure);
    return (
      <StartNotice
        kind={kind}
        error={failure}
        onRetry={retry}
        onReset={kind === "damaged" ? reset : undefined}
      />
    );
  }
  return (
    <>
      {/* The audio player has a row of its own below the pages, so that it covers none of them. */}
      <div className="absolute inset-0 flex flex-col">
        <div className="relative min-h-0 flex-1">
          <NavigatorView navigator={navigator} screens={pages} home={home} />
        </div>
        {player && <MiniPlayerBottomBar player={player} />}
      </div>
      <ToastHost />
    </>
  );
}
