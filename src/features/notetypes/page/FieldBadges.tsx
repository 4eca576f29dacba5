import type { AnkiNoteField } from "../../../core/db/notetypes/AnkiNotetype";
import type { Text } from "../../../core/text/Text";
import { useText } from "../../../core/ui/useText";
import { Chip } from "../../../core/ui/widgets/Chip";
import { fieldContentTypes } from "../fieldContentTypes";
import { texts } from "./texts";

interface FieldBadgesProps {
  field: AnkiNoteField;
  /** All fields of a built-in note type are protected; nobody need be told for each. */
  isBuiltIn?: boolean;
}

/** What is particular about a field. */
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

/** Whether somebody has changed an option of the field. */
export const hasOwnOptions = ({ formatConfig, font, size, ...flags }: AnkiNoteField): boolean =>
  flags.sticky ||
  flags.collapsed ||
  flags.preventDeletion ||
  flags.rtl ||
  font !== "Arial" ||
  size !== 20 ||
  formatConfig.contentType !== "richText";
