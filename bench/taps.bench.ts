import type { PageBench } from "./bench";
import { findButton, onSlowPhone, settle, tap, timeUntilSeen, waitForButton } from "./slowPhone";
import { startApp } from "./start.bench";

/** A change on the screen. Learners should see it within a tenth of a second. */
interface Change {
  name: string;
  /** Buttons to tap first, which open the page with the change. */
  way: readonly string[];
  button: string;
  /** A button that exists after the change. */
  shows: string;
  /** A button that reverts the change, so that it can be measured again. */
  back?: string;
}

const changes: readonly Change[] = [
  {
    name: "a card is turned",
    way: ["Today's Study Goal"],
    button: "Show Answer",
    shows: "Show Question",
    back: "Show Question",
  },
  {
    name: "the next card",
    way: ["Today's Study Goal", "Show Answer"],
    button: "Remembered",
    shows: "Show Answer",
    back: "Show Answer",
  },
  { name: "another tab", way: ["Library", "Home"], button: "Library", shows: "Course 1Deck", back: "Home" },
  { name: "a tab for the first time", way: [], button: "Library", shows: "Course 1Deck" },
];

const glance = () => settle(700);

/** Starts the app, and opens the page on which the change happens. */
const startAt = (way: readonly string[], use: (page: Document) => Promise<void>) =>
  startApp(async (page) => {
    await settle();
    for (const name of way) {
      await waitForButton(page, name);
      tap(page, name);
      await glance();
    }
    await use(page);
  });

/** Returns the median of three runs, or the time of a single one if there is no way back. */
async function timeOf(change: () => Promise<number>, back?: () => void): Promise<number> {
  const times = [await onSlowPhone(change)];
  while (back && times.length < 3) {
    await glance();
    back();
    await glance();
    times.push(await onSlowPhone(change));
  }
  return times.toSorted((a, b) => a - b)[times.length >> 1]!;
}

async function timeInApp({ way, button, shows, back }: Change): Promise<number> {
  let time = 0;
  await startAt(way, async (page) => {
    const isThere = () => findButton(page, shows) !== undefined;
    const change = async () => {
      await waitForButton(page, button);
      return timeUntilSeen(page, () => tap(page, button), isThere);
    };
    time = await timeOf(change, back === undefined ? undefined : () => tap(page, back));
  });
  return time;
}

/** Measures the same change with plain elements: both states are copies, and a style shows one of them. */
async function timeInPlainPage({ way, button, back }: Change): Promise<number> {
  let time = 0;
  await startAt(way, async (page) => {
    const copy = () => {
      const picture = page.createElement("div");
      picture.style.cssText = "position: absolute; inset: 0";
      picture.append(...page.body.cloneNode(true).childNodes);
      return picture;
    };
    await waitForButton(page, button);
    const before = copy();
    tap(page, button);
    await glance();
    const after = copy();
    const draw = (shown: HTMLElement) => {
      for (const picture of [before, after])
        picture.style.contentVisibility = picture === shown ? "visible" : "hidden";
    };
    draw(before);
    page.body.replaceChildren(before, after);
    await glance();
    const change = () =>
      timeUntilSeen(
        page,
        () => draw(after),
        () => true,
      );
    time = await timeOf(change, back === undefined ? undefined : () => draw(before));
  });
  return time;
}

export const tapBenches: readonly PageBench[] = changes.map((change) => ({
  name: `taps: ${change.name}, on a slow phone`,
  app: () => timeInApp(change),
  floor: () => timeInPlainPage(change),
  rounds: 3,
}));
