import { useState } from "react";
import AddIcon from "~icons/material-symbols/add-rounded";
import type { AnkiNoteField, AnkiNotetype } from "../../../core/db/notetypes/AnkiNotetype";
import type { EditedField } from "../../../core/db/notetypes/AnkiNotetypeRepository";
import { useSetAtom } from "../../../core/state/atom";
import { moved } from "../../../core/text/moved";
import { AppToast } from "../../../core/ui/AppToast";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { Card } from "../../../core/ui/widgets/Card";
import { ReorderableList } from "../../../core/ui/widgets/ReorderableList";
import { fieldDisplayLabel } from "../fieldDisplayLabel";
import { fieldDescription } from "../notetypeDisplayName";
import { notetypeEditPage } from "../pages";
import { FieldBadges } from "./FieldBadges";
import { showFieldOptions } from "./FieldOptionsSheet";
import { fieldOptionsOf } from "./fieldOptions";
import { FieldOptionsButton } from "./NotetypeFieldTile";
import { saveNotetypeEdit } from "./notetypeActions";
import { texts } from "./texts";

/** Lists the fields of a note type. Each change is stored at once. */
export function AnkiNoteTypeFields({ notetype }: { notetype: AnkiNotetype }) {
  const say = useText();
  const navigator = useNavigator();
  const store = useSetAtom(saveNotetypeEdit);
  /** Optimistic update: the changed fields, until the stored note type arrives. */
  const [pending, setPending] = useState<{ of: AnkiNotetype; fields: readonly AnkiNoteField[] }>();
  const isPending = pending?.of === notetype;
  const { preventDeletion: isBuiltIn, sortf } = notetype;
  const fields = isPending ? pending.fields : notetype.flds;
  const sortField = notetype.flds[sortf] ?? notetype.flds[0];

  const save = async (next: readonly AnkiNoteField[]) => {
    setPending({ of: notetype, fields: next });
    const edited = next.map((field): EditedField => {
      const origin = notetype.flds.findIndex(({ ord }) => ord === field.ord);
      return { field, origin, nameInTemplates: field.name };
    });
    const outcome = await store({
      edit: {
        before: notetype,
        changes: {
          sortf: Math.max(
            0,
            next.findIndex(({ ord }) => ord === sortField?.ord),
          ),
        },
        fields: edited,
      },
    });
    if (outcome.ok) return AppToast.showSuccess(texts.fieldsUpdated);
    setPending(undefined);
    AppToast.error(outcome.error);
  };

  const editOptions = async (field: AnkiNoteField) => {
    // The pending change would be overwritten.
    if (isPending) return;
    const options = await showFieldOptions(navigator, field.name, fieldOptionsOf(field));
    if (!options) return;
    const next = notetype.flds.map((each) => (each.ord === field.ord ? { ...each, ...options } : each));
    await save(next);
  };

  const row = (field: AnkiNoteField, handle?: React.ReactNode) => (
    <Card className="flex min-h-14 items-center gap-2 py-2 pr-1.5 pl-3">
      {handle}
      <span className="flex min-w-0 flex-1 flex-col gap-1">
        <span className="truncate font-bold text-base">{say(fieldDisplayLabel(notetype, field))}</span>
        {field.description && (
          <span className="truncate text-muted text-sm">{say(fieldDescription(notetype, field))}</span>
        )}
        <FieldBadges field={field} isBuiltIn={isBuiltIn} />
      </span>
      {!isBuiltIn && <FieldOptionsButton field={field} onTap={() => editOptions(field)} />}
    </Card>
  );
  return (
    <>
      <div className="mb-3 flex min-h-11 items-center gap-3 px-1">
        <p className="flex-1 text-muted text-sm">{say(texts.fieldTotal(fields.length))}</p>
        <Button
          kind="secondary"
          icon={<AddIcon />}
          onClick={() => navigator.push(notetypeEditPage, { notetypeId: notetype.id })}
          className="px-4"
        >
          {say(texts.addField)}
        </Button>
      </div>
      {isBuiltIn ? (
        <ul className="flex flex-col gap-2.5">
          {fields.map((field) => (
            <li key={field.ord}>{row(field)}</li>
          ))}
        </ul>
      ) : (
        <ReorderableList
          items={fields}
          // Not `ord`, which changes with the order: the arrows for the next step would be at another field.
          keyOf={({ name }) => name}
          nameOf={({ name }) => name}
          onMove={(from, to) => !isPending && save(moved(fields, from, to))}
          className="flex flex-col gap-2.5"
        >
          {row}
        </ReorderableList>
      )}
    </>
  );
}
