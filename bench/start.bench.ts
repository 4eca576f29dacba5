/** A step of the startup trace. `at` is in milliseconds since the page was opened. */
export interface StartStep {
  name: string;
  at: number;
}

export const startName = "start: from opening the address to home with its data";

const prefix = "startup:";
const timeoutMs = 60_000;

/** Opens a page in an iframe, waits until it has reached this step, and uses it. */
async function openFrame(
  page: Pick<HTMLIFrameElement, "src"> | Pick<HTMLIFrameElement, "srcdoc">,
  lastStep: string,
  use?: (page: Document) => Promise<void>,
) {
  const frame = document.createElement("iframe");
  frame.style.cssText = "position:fixed;inset:0;width:390px;height:844px;border:0;background:#fff";
  Object.assign(frame, page);
  document.body.append(frame);
  try {
    const deadline = performance.now() + timeoutMs;
    for (;;) {
      const steps = (frame.contentWindow?.performance.getEntriesByType("mark") ?? [])
        .filter((mark) => mark.name.startsWith(prefix))
        .map((mark): StartStep => ({ name: mark.name.slice(prefix.length), at: mark.startTime }));
      if (steps.some((step) => step.name === lastStep)) {
        if (frame.contentDocument) await use?.(frame.contentDocument);
        return steps;
      }
      if (performance.now() > deadline) throw new Error(`The page has not reached the step ${lastStep}`);
      await new Promise((resolve) => setTimeout(resolve, 20));
    }
  } finally {
    frame.remove();
  }
}

/** Starts the app for a learner who has accepted the agreement. */
export async function startApp(use?: (page: Document) => Promise<void>): Promise<StartStep[]> {
  localStorage.setItem("preference.has_completed_card_onboarding", "true");
  return openFrame({ src: "/" }, "home.dataReady", use);
}

/** Loads the same scripts and styles on a page without the app's root element, where they stop at once. */
export async function startEmptyPage(): Promise<StartStep[]> {
  const html = await (await fetch("/")).text();
  const ignoreErrors = "<script>addEventListener('error', (event) => event.preventDefault())</script>";
  const srcdoc = html.replace('<div id="root"></div>', "").replace("<head>", `<head>${ignoreErrors}`);
  if (srcdoc.includes('id="root"'))
    throw new Error("index.html has changed: its root element could not be removed");
  return openFrame({ srcdoc }, "main.entry");
}

export const endOf = (steps: readonly StartStep[]): number => Math.max(...steps.map((step) => step.at));

/** Returns lines such as " 143 ms +19 main.firstFrame". */
export function stepLines(steps: readonly StartStep[]): string[] {
  const inOrder = steps.toSorted((a, b) => a.at - b.at);
  return inOrder.map(({ name, at }, index) => {
    const since = at - (inOrder[index - 1]?.at ?? 0);
    return `${`${Math.round(at)} ms`.padStart(8)} ${`+${Math.round(since)}`.padStart(6)}  ${name}`;
  });
}
