import type { AnkiNoteField } from "../../../core/db/notetypes/AnkiNotetype";
import type { Text } from "../../../core/text/Text";
import { useText } from "../../../core/ui/useText";
import { Chip } from "../../../core/ui/widgets/Chip";
import { fieldContentTypes } from "../fieldContentTypes";
import { texts } from "./texts";

interface FieldBadgesProps {
  field: AnkiNoteField;
  /** Hides the badge "Protected", because all built-in fields are protected. */
  isBuiltIn?: boolean;
}

/** Labels for the options of a field that differ from the default. */
export function FieldBadges({ field, isBuiltIn }: FieldBadgesProps) {
  const say = useText();
  const { contentType } = field.formatConfig;
  const badges: [isShown: boolean, text: Text][] = [
    [field.preventDeletion && !isBuiltIn, texts.lockedBadge],
    [contentType !== "richText", fieldContentTypes[contentType].label],
    [field.sticky, texts.stickyBadge],
    [field.collapsed, texts.collapsedBadge],
  ];
  const shown = badges.filter(([isShown]) => isShown);
  if (shown.length === 0) return null;
  return (
    <span className="flex flex-wrap gap-1.5">
      {shown.map(([, text]) => (
        <Chip key={text.en}>{say(text)}</Chip>
      ))}
    </span>
  );
}

/** Whether one of the main options of the field differs from the default. */
export const hasOwnOptions = ({ formatConfig, font, size, ...flags }: AnkiNoteField): boolean =>
  flags.sticky ||
  flags.collapsed ||
  flags.preventDeletion ||
  flags.rtl ||
  font !== "Arial" ||
  size !== 20 ||
  formatConfig.contentType !== "richText";
