import { useEffect, useState } from "react";
import BulbIcon from "~icons/material-symbols/lightbulb-outline-rounded";
import { appDatabaseProvider } from "../../core/db/appDatabaseProvider";
import { hasAiProvider } from "../../core/net/hasAiProvider";
import { StartupTrace } from "../../core/StartupTrace";
import { useAtomValue, useSetAtom } from "../../core/state/atom";
import { OnboardingCompletedNotifier } from "../../core/state/OnboardingCompletedNotifier";
import { AppToast } from "../../core/ui/AppToast";
import { bottomControls } from "../../core/ui/bottomControls";
import { commonTexts } from "../../core/ui/commonTexts";
import { inertProps } from "../../core/ui/inertProps";
import { useText } from "../../core/ui/useText";
import { AgreementTickRow } from "../../features/account/agreement/AgreementTickRow";
import { ReadingSprout } from "./ReadingSprout";
import "./SplashScreen.css";
import { texts } from "./texts";
import { useEndOfLaunch } from "./useEndOfLaunch";
import { type FilmState, isVideoWelcome, WelcomeVideo } from "./WelcomeVideo";

/** Shown until the learner accepts the agreement. `MyApp` then replaces it with the home shell. */
export function SplashScreen() {
  const say = useText();
  const database = useAtomValue(appDatabaseProvider);
  const completeOnboarding = useSetAtom(OnboardingCompletedNotifier);
  const hasAi = useAtomValue(hasAiProvider);
  const [hasAgreed, setAgreed] = useState(false);
  const [hasVideo] = useState(isVideoWelcome);
  const [video, setVideo] = useState<FilmState>(hasVideo ? "awaited" : "over");
  useEndOfLaunch(video !== "awaited");

  useEffect(() => {
    StartupTrace.markOnce("splash.initState");
    StartupTrace.markAfterNextFrame("splash.firstFrame", "启动页首帧");
    // Creates the collection while the learner reads. `bootstrap` already handles errors.
    StartupTrace.measure("splash.db.warmup", () => database.runSelect("SELECT 1"), { once: true }).catch(
      () => {},
    );
  }, [database]);

  const start = () => {
    if (!hasAgreed) {
      AppToast.warning(texts.pleaseAgree);
      return;
    }
    StartupTrace.measureSync("splash.onboarding.complete", () => completeOnboarding(true), {
      detail: "写入引导完成标记",
    });
    StartupTrace.mark("splash.finished", "开始进入首页");
    StartupTrace.dump("启动页结束");
  };

  return (
    <div className="splash absolute inset-0 overflow-y-auto bg-page pt-[env(safe-area-inset-top)] pb-[env(safe-area-inset-bottom)]">
      <main
        className="mx-auto flex min-h-full max-w-md flex-col px-6 pt-4 pb-6"
        hidden={video === "awaited"}
        {...inertProps(video === "playing")}
      >
        <header className="flex items-center gap-3">
          <img src="/icon.svg" alt="" className="size-9 rounded-xl" />
          <p className="font-semibold text-muted text-xs tracking-wide">{say(texts.slogan)}</p>
        </header>
        <div className="splash-space min-h-4 flex-2" />
        <section className="splash-enter flex flex-col items-center text-center">
          <div className="relative">
            <ReadingSprout className="splash-mascot overflow-visible" />
            {hasAi && (
              <span className="splash-enter absolute -top-1 -left-12 flex items-center gap-1.5 whitespace-nowrap rounded-full bg-surface px-3 py-1.5 font-bold text-success text-xs shadow-card">
                <span aria-hidden className="size-2 rounded-full bg-(--leaf)" />
                {say(texts.aiMemory)}
              </span>
            )}
            <span className="absolute -right-8 -bottom-1.5 flex items-center gap-1 whitespace-nowrap rounded-full bg-surface px-3 py-1.5 font-bold text-brand text-xs shadow-card">
              <BulbIcon className="text-amber text-base" />
              {say(texts.flashcardLibrary)}
            </span>
          </div>
          <h1 className="mt-5 font-black text-3xl tracking-tight">{say(commonTexts.productName)}</h1>
          <p className="mt-1 text-sm text-muted">{say(texts.tagline)}</p>
        </section>
        <div className="splash-space min-h-6 flex-3" />
        <section
          ref={bottomControls}
          className="splash-enter flex flex-col gap-4"
          style={{ animationDelay: "150ms" }}
        >
          <AgreementTickRow value={hasAgreed} onChange={setAgreed} />
          <button
            type="button"
            onClick={start}
            className="min-h-13 w-full rounded-2xl bg-(--leaf) px-5 py-3 font-bold text-base text-white shadow-lg transition duration-150 active:scale-97"
          >
            {say(texts.startLearning)}
          </button>
        </section>
      </main>
      {hasVideo && <WelcomeVideo state={video} onChange={setVideo} />}
    </div>
  );
}
