import MissingIcon from "~icons/material-symbols/broken-image-outline-rounded";
import ChevronIcon from "~icons/material-symbols/chevron-right-rounded";
import type { AnkiNotetype } from "../../../core/db/notetypes/AnkiNotetype";
import { isCloze } from "../../../core/db/notetypes/notetypeKinds";
import { useAtomValue } from "../../../core/state/atom";
import { presentTimeProvider } from "../../../core/state/todayProvider";
import { useText } from "../../../core/ui/useText";
import { Chip } from "../../../core/ui/widgets/Chip";
import { NotetypeIcon } from "../../notetypes/NotetypeIcon";
import { notetypeDisplayName } from "../../notetypes/notetypeDisplayName";
import { classifyInlineImage } from "../../render/view/media/mediaReference";
import { useMediaUrl } from "../../render/view/media/mediaUrls";
import { PlayChip } from "../../render/view/media/PlayChip";
import { buildCardContentSummary } from "../cards/buildCardContentSummary";
import { ChipLine } from "../cards/ChipLine";
import { cardTexts } from "../cards/cardTexts";
import { FirstTags } from "../cards/NoteTags";
import { noteTitle, spokenText } from "../cards/summaryTitle";
import type { NoteListItem } from "../findNotes";
import { HighlightedText } from "../list/HighlightedText";
import { SelectableRow, type SelectableRowProps, SelectionMark } from "../list/SelectableRow";
import { noteCardItem } from "./noteCardItem";
import { relativeTimeLabel } from "./relativeTimeLabel";

interface NoteListRowProps extends SelectableRowProps {
  note: NoteListItem;
  /** `undefined` if the note type is missing. */
  notetype?: AnkiNotetype;
  searchText: string;
}

export function NoteListRow({ note, notetype, searchText, ...row }: NoteListRowProps) {
  const say = useText();
  const now = useAtomValue(presentTimeProvider);
  const item = noteCardItem(note, notetype);
  const summary = buildCardContentSummary(item);
  const title = say(noteTitle(summary));
  const templateCount = notetype && !isCloze(notetype) ? notetype.tmpls.length : 1;
  const image = summary.firstImage;
  return (
    <SelectableRow {...row} label={spokenText(title)} className="p-3">
      <div className="flex items-center gap-3">
        <NotetypeIcon notetype={item.notetype} />
        <span aria-hidden className="min-w-0 flex-1 font-semibold text-base">
          <HighlightedText text={title} searchText={searchText} />
        </span>
        {image && classifyInlineImage(image) === "localFile" ? (
          <Thumbnail src={image} />
        ) : (
          summary.firstSound && <PlayChip token={summary.firstSound} />
        )}
        {row.isSelecting ? (
          <SelectionMark isSelected={row.isSelected} />
        ) : (
          <ChevronIcon className="shrink-0 text-muted text-xl opacity-60" />
        )}
      </div>
      <div className="mt-2.5 flex items-center gap-1.5 border-line/60 border-t pt-2 text-muted text-xs">
        <span className="shrink-0">
          {say(
            templateCount > 1
              ? cardTexts.templatesAndCards(templateCount, note.cardCount)
              : cardTexts.cardCount(note.cardCount),
          )}
        </span>
        <ChipLine className="min-w-0 flex-1">
          {notetype && <Chip>{say(notetypeDisplayName(notetype))}</Chip>}
          <FirstTags tags={note.tags} />
        </ChipLine>
        <span className="shrink-0">{say(relativeTimeLabel(note.mod * 1000, now))}</span>
      </div>
    </SelectableRow>
  );
}

function Thumbnail({ src }: { src: string }) {
  const url = useMediaUrl(src);
  return (
    <span className="flex size-12 shrink-0 items-center justify-center overflow-hidden rounded-xl bg-raised">
      {url && <img src={url} alt="" className="size-full object-cover" />}
      {url === null && <MissingIcon className="text-muted text-xl" />}
    </span>
  );
}
