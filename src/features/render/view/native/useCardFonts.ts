import { useEffect } from "react";
import { AppLogger } from "../../../../core/AppLogger";
import { useAtomValue } from "../../../../core/state/atom";
import { mediaStoreProvider } from "../../../../core/state/services";
import { readMedia } from "../media/mediaUrls";
import type { CardStyles } from "./CardStyles";

/** Some hold ten thousand characters, so each is read once. */
const known = new Set<string>();

/** Makes the typefaces that a card brings along known to the page. */
export function useCardFonts({ fonts }: CardStyles) {
  const mediaStore = useAtomValue(mediaStoreProvider);
  useEffect(() => {
    for (const [name, file] of fonts) {
      if (known.has(name)) continue;
      known.add(name);
      readMedia(mediaStore, file)
        .then(async (blob) => {
          if (!blob) throw new Error("there is no such file");
          document.fonts.add(await new FontFace(name, await blob.arrayBuffer()).load());
        })
        .catch((error) => {
          known.delete(name);
          AppLogger.warning(`[CardFonts] ${file} cannot be used`, error);
        });
    }
  }, [fonts, mediaStore]);
}
