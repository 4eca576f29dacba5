/**
 * The picture of index.html covers the app while it starts. What lies below it is neither laid out nor painted: on a slow
 * phone that takes longer than all else, and home would need it again for each piece of data that arrives.
 */
let lift: () => void;

export const isLaunchOver = new Promise<void>((resolve) => {
  lift = resolve;
});

/** There is something to see. */
export function endLaunch() {
  document.getElementById("launch")?.remove();
  lift();
}

/** Whoever waits longer sees at least that something is on its way. */
export const longestLaunchMs = 1000;
