import { useCallback, useEffect, useRef, useState } from "react";
import { StartupTrace } from "../core/StartupTrace";
import { ContainerProvider } from "../core/state/atom";
import type { Container } from "../core/state/createContainer";
import { ErrorBoundary } from "../core/ui/ErrorBoundary";
import { bootstrap, findMissingRequirement, lockCollection, type MissingRequirement } from "./bootstrap";
import { MyApp } from "./MyApp";
import { StartNotice } from "./start/StartNotice";

type Start =
  | { step: "starting" }
  | { step: "waiting" }
  | { step: "impossible"; missing: MissingRequirement }
  | { step: "failed"; error: unknown }
  | { step: "ready"; container: Container };

const starting: Start = { step: "starting" };

/** Starts the app, and shows it once everything is ready, or a page with the reason why it cannot start. */
export function AppBootstrap() {
  const [start, setStart] = useState(starting);
  const hasBegun = useRef(false);

  const begin = useCallback(async () => {
    setStart(starting);
    const missing = await findMissingRequirement();
    if (missing) {
      setStart({ step: "impossible", missing });
      return;
    }
    try {
      await lockCollection(() => setStart({ step: "waiting" }));
      const container = bootstrap();
      StartupTrace.mark("bootstrap.appMounted", `挂载 MyApp (lifecycle=${document.visibilityState})`);
      StartupTrace.markAfterNextFrame("app.firstFrame", "MyApp 首帧");
      setStart({ step: "ready", container });
    } catch (error) {
      setStart({ step: "failed", error });
    }
  }, []);

  useEffect(() => {
    if (hasBegun.current) return;
    hasBegun.current = true;
    StartupTrace.mark("bootstrap.initState");
    StartupTrace.markAfterNextFrame("bootstrap.placeholderFirstFrame", "首帧，启动图结束");
    begin();
  }, [begin]);

  switch (start.step) {
    case "starting":
      return null;
    case "waiting":
      return <StartNotice kind="openElsewhere" />;
    case "impossible":
      return <StartNotice kind={start.missing} />;
    case "failed":
      return <StartNotice kind="failed" error={start.error} onRetry={begin} />;
    case "ready":
      return (
        <ErrorBoundary
          fallback={(error) => <StartNotice kind="stopped" error={error} onRetry={() => location.reload()} />}
        >
          <ContainerProvider store={start.container}>
            <MyApp />
          </ContainerProvider>
        </ErrorBoundary>
      );
  }
}
