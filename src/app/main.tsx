import { createRoot } from "react-dom/client";
import { AppLogger } from "../core/AppLogger";
import { blockInlineScripts } from "../core/blockInlineScripts";
import { StartupTrace } from "../core/StartupTrace";
import { listenForLongPresses } from "../core/ui/listenForLongPresses";
import "../core/ui/theme.css";
import { AppBootstrap } from "./AppBootstrap";
import { startDatabase } from "./bootstrap";

function logUnhandledError(source: string, error: unknown) {
  AppLogger.error(`Unhandled Error (${source}): ${error}`, error);
}

function main() {
  blockInlineScripts();
  StartupTrace.start();
  window.addEventListener("error", ({ error, message }) =>
    logUnhandledError("window.onerror", error ?? message),
  );
  window.addEventListener("unhandledrejection", ({ reason }) =>
    logUnhandledError("unhandledrejection", reason),
  );
  StartupTrace.startFrameTimings();
  startDatabase();
  listenForLongPresses();

  const root = document.getElementById("root");
  if (!root) throw new Error("The page has no root element");
  createRoot(root, {
    onCaughtError: (error, { componentStack }) => logUnhandledError(`React: ${componentStack}`, error),
    onUncaughtError: (error, { componentStack }) => logUnhandledError(`React: ${componentStack}`, error),
  }).render(<AppBootstrap />);
  StartupTrace.mark("main.runApp", "已提交 AppBootstrap 首帧构建");
}

main();
