import type { ReactNode } from "react";
import CloseIcon from "~icons/material-symbols/close-rounded";
import TuneIcon from "~icons/material-symbols/tune-rounded";
import type { AnkiNoteField } from "../../../core/db/notetypes/AnkiNotetype";
import type { Text } from "../../../core/text/Text";
import { classes } from "../../../core/ui/classes";
import { useText } from "../../../core/ui/useText";
import { Card } from "../../../core/ui/widgets/Card";
import { IconButton } from "../../../core/ui/widgets/IconButton";
import { TextField } from "../../../core/ui/widgets/TextField";
import { fieldLabel } from "../fieldDisplayLabel";
import { fieldDescription } from "../notetypeDisplayName";
import { FieldBadges, hasOwnOptions } from "./FieldBadges";
import { texts } from "./texts";

interface NotetypeFieldTileProps {
  field: AnkiNoteField;
  /** The kind of the field's note type. */
  originalStockKind: number;
  /** The field belongs to a built-in note type and cannot be changed. */
  isFixed: boolean;
  /** The field was just added, so its name is focused and selected. */
  isNew: boolean;
  error?: Text;
  handle: ReactNode;
  onChange: (change: Partial<AnkiNoteField>) => void;
  onOptions: () => void;
  onRemove: () => void;
}

/** A field on the edit page of a note type. */
export function NotetypeFieldTile({
  field,
  originalStockKind,
  isFixed,
  isNew,
  error,
  handle,
  onChange,
  onOptions,
  onRemove,
}: NotetypeFieldTileProps) {
  const say = useText();
  return (
    <Card className="flex flex-col gap-2 p-3">
      <div className="flex items-start gap-1">
        {handle}
        <div className="min-w-0 flex-1">
          <TextField
            aria-label={say(texts.fieldName)}
            placeholder={say(texts.fieldName)}
            value={isFixed ? say(fieldLabel({ preventDeletion: true }, field.name)) : field.name}
            readOnly={isFixed}
            autoFocus={isNew}
            onFocus={(event) => isNew && event.target.select()}
            error={error && say(error)}
            onChange={(name) => onChange({ name })}
            className="font-bold"
          />
        </div>
        {!isFixed && (
          <>
            <FieldOptionsButton field={field} onTap={onOptions} />
            <IconButton
              icon={<CloseIcon />}
              label={say(texts.removeField(field.name))}
              onClick={onRemove}
              className="-mx-1 text-muted"
            />
          </>
        )}
      </div>
      {!(isFixed && !field.description) && (
        <TextField
          aria-label={say(texts.fieldDescription)}
          placeholder={say(texts.fieldDescription)}
          value={isFixed ? say(fieldDescription({ originalStockKind }, field)) : field.description}
          readOnly={isFixed}
          onChange={(description) => onChange({ description })}
          className="py-2 text-sm"
        />
      )}
      <FieldBadges field={field} isBuiltIn={isFixed} />
    </Card>
  );
}

export function FieldOptionsButton({ field, onTap }: { field: AnkiNoteField; onTap: () => void }) {
  const say = useText();
  const isChanged = hasOwnOptions(field);
  return (
    <IconButton
      icon={
        <span className="relative">
          <TuneIcon />
          {isChanged && <span className="absolute -top-0.5 -right-0.5 size-2 rounded-full bg-brand" />}
        </span>
      }
      label={say(texts.fieldOptionsOf(field.name))}
      onClick={onTap}
      className={classes("shrink-0", isChanged ? "text-brand!" : "text-muted!")}
    />
  );
}
