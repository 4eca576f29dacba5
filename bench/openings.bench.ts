import type { PageBench } from "./bench";
import { endOf, startApp, startEmptyPage } from "./start.bench";

/** So much slower than this processor is that of a cheap phone. Home should be there within a second, a page within half of one. */
const slowness = 6;

async function onSlowPhone<Result>(action: () => Promise<Result>): Promise<Result> {
  await window.slowDown(slowness);
  try {
    return await action();
  } finally {
    await window.slowDown(1);
  }
}

const look = () => new Promise((resolve) => setTimeout(resolve, 2000));

function tap(page: Document, name: string) {
  const button = [...page.querySelectorAll("button")].findLast(
    (candidate) =>
      (candidate.ariaLabel ?? candidate.textContent ?? "").startsWith(name) &&
      candidate.checkVisibility() &&
      !candidate.closest("[inert]"),
  );
  if (!button) throw new Error(`There is nothing called ${name}`);
  button.click();
}

/** From a tap to the picture that shows the content. */
function open(page: Document, name: string, content: string): Promise<number> {
  return new Promise((resolve) => {
    const start = performance.now();
    const watcher = new MutationObserver(() => {
      if (![...page.querySelectorAll(content)].some((element) => element.checkVisibility())) return;
      watcher.disconnect();
      // What is sent in a frame arrives when it has been drawn.
      requestAnimationFrame(() => {
        const { port1, port2 } = new MessageChannel();
        port1.onmessage = () => resolve(performance.now() - start);
        port2.postMessage(undefined);
      });
    });
    watcher.observe(page.body, { subtree: true, childList: true, attributes: true });
    tap(page, name);
  });
}

interface Opening {
  page: string;
  /** What is tapped before. */
  way?: string;
  name: string;
  content: string;
}

const openings: readonly Opening[] = [
  { page: "the statistics", name: "Goal", content: "[aria-label*='busiest day']" },
  {
    page: "a deck's page",
    way: "Library",
    name: "Course 1Deck",
    // Where note types were measured before, fields may have changed places.
    content: "[aria-label^='Das Wort'], [aria-label^='第']",
  },
  {
    page: "the editor",
    way: "Create",
    name: "New Card",
    content: "[role=textbox]",
  },
];

async function timeOpening({ way, name, content }: Opening, isSecond: boolean): Promise<number> {
  let time = 0;
  await startApp(async (page) => {
    const goThere = async () => {
      await look();
      if (way) {
        tap(page, way);
        await look();
      }
      return open(page, name, content);
    };
    time = await goThere();
    if (!isSecond) return;
    await look();
    tap(page, "Back");
    time = await goThere();
  });
  return time;
}

/** The floor of a page is the same page once more: its code and its data are there. */
export const openingBenches: readonly PageBench[] = [
  {
    name: "openings: home with its data, on a slow phone",
    app: () => onSlowPhone(async () => endOf(await startApp())),
    floor: () => onSlowPhone(async () => endOf(await startEmptyPage())),
    rounds: 7,
  },
  ...openings.map((opening) => ({
    name: `openings: ${opening.page} for the first time, on a slow phone`,
    app: () => onSlowPhone(() => timeOpening(opening, false)),
    floor: () => onSlowPhone(() => timeOpening(opening, true)),
    rounds: 3,
  })),
];
