import { useEffect } from "react";
import { AppLogger } from "../../../../core/AppLogger";
import { useAtomValue } from "../../../../core/state/atom";
import { mediaStoreProvider } from "../../../../core/state/services";
import { readMedia } from "../media/mediaUrls";
import type { CardStyles } from "./CardStyles";

/** Some fonts contain ten thousand characters, so each is loaded once. */
const loadedFonts = new Set<string>();

/** Loads the fonts that a card contains. */
export function useCardFonts({ fonts }: CardStyles) {
  const mediaStore = useAtomValue(mediaStoreProvider);
  useEffect(() => {
    for (const [name, file] of fonts) {
      if (loadedFonts.has(name)) continue;
      loadedFonts.add(name);
      readMedia(mediaStore, file)
        .then(async (blob) => {
          if (!blob) throw new Error("there is no such file");
          document.fonts.add(await new FontFace(name, await blob.arrayBuffer()).load());
        })
        .catch((error) => {
          loadedFonts.delete(name);
          AppLogger.warning(`[CardFonts] ${file} cannot be used`, error);
        });
    }
  }, [fonts, mediaStore]);
}
