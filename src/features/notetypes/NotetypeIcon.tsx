import type { AnkiNotetype } from "../../core/db/notetypes/AnkiNotetype";
import { presetOfNotetype } from "./cardTypePresetFor";

export function NotetypeIcon({ notetype }: { notetype: AnkiNotetype }) {
  const { icon, accent } = presetOfNotetype(notetype);
  return (
    <span
      aria-hidden
      className="flex size-11 shrink-0 items-center justify-center rounded-xl text-[1.375rem]"
      style={{ color: accent, backgroundColor: `color-mix(in srgb, ${accent} 14%, transparent)` }}
    >
      {icon}
    </span>
  );
}
