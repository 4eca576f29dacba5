import type { PageBench } from "./bench";
import { onSlowPhone, settle, tap, timeUntilSeen } from "./slowPhone";
import { endOf, startApp, startEmptyPage } from "./start.bench";

/** Returns the time from a tap to the frame with the content. Goals: 1 s for home, 500 ms for a page. */
const open = (page: Document, name: string, content: string) =>
  timeUntilSeen(
    page,
    () => tap(page, name),
    () => [...page.querySelectorAll(content)].some((element) => element.checkVisibility()),
  );

interface Opening {
  page: string;
  /** A button to tap first. */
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
    // The bench for note types may have swapped the fields.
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
      await settle();
      if (way) {
        tap(page, way);
        await settle();
      }
      return open(page, name, content);
    };
    time = await goThere();
    if (!isSecond) return;
    await settle();
    tap(page, "Back");
    time = await goThere();
  });
  return time;
}

/** The floor of a page is its second opening, when its code and data are loaded. */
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
