import { atom } from "../../../../core/state/atom";
import { webLink } from "../../../../core/text/webLink";
import { navigatorProvider } from "../../../../core/ui/navigator/navigatorProvider";
import { texts } from "./texts";

/** Only one dialog at a time, however many links a script opens. */
let isAsking = false;

/** Opens a link of a card with scripts, after a dialog that shows the URL: scripts may have changed it. */
export const openWebPage = atom(null, async (get, _set, address: string) => {
  const link = webLink(address);
  if (!link || isAsking) return;
  isAsking = true;
  const shown = link.length > 300 ? `${link.slice(0, 300)}…` : link;
  const isConfirmed = await get(navigatorProvider).confirm({
    title: texts.openPage,
    body: { zh: shown, en: shown },
    confirm: texts.open,
  });
  isAsking = false;
  if (isConfirmed) window.open(link, "_blank", "noopener,noreferrer");
});
