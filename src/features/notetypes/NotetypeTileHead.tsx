import type { ReactNode } from "react";
import type { AnkiNotetype } from "../../core/db/notetypes/AnkiNotetype";
import type { Text } from "../../core/text/Text";
import { useText } from "../../core/ui/useText";
import { NotetypeIcon } from "./NotetypeIcon";
import { OriginChip } from "./OriginChip";

interface NotetypeTileHeadProps {
  notetype: AnkiNotetype;
  name: Text;
  /** The item with this name: the note type, or one of its card templates. */
  of: { preventDeletion: boolean };
  children: ReactNode;
}

/** The head of an item in a list of note types or card templates. */
export function NotetypeTileHead({ notetype, name, of, children }: NotetypeTileHeadProps) {
  const say = useText();
  return (
    <span className="flex items-center gap-3">
      <NotetypeIcon notetype={notetype} />
      <span className="min-w-0 flex-1">
        <span className="flex flex-wrap items-start gap-x-2 gap-y-1">
          <span className="line-clamp-2 min-w-0 flex-[1_1_6rem] font-bold text-base">{say(name)}</span>
          <OriginChip of={of} />
        </span>
        <span className="mt-0.5 block text-muted text-sm">{children}</span>
      </span>
    </span>
  );
}
