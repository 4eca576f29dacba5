import { type Dispatch, type ReactNode, type SetStateAction, useState } from "react";
import AddIcon from "~icons/material-symbols/add-rounded";
import { useAtomValue } from "../../../core/state/atom";
import { clockProvider } from "../../../core/state/services";
import { moved } from "../../../core/text/moved";
import { AppToast } from "../../../core/ui/AppToast";
import { commonTexts } from "../../../core/ui/commonTexts";
import { blockDoubleTap } from "../../../core/ui/doubleTap";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { useLanguage, useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { ReorderableList } from "../../../core/ui/widgets/ReorderableList";
import { cardTypePresetFor } from "../cardTypePresetFor";
import { showFieldOptions } from "./FieldOptionsSheet";
import { fieldOptionsOf } from "./fieldOptions";
import { NotetypeFieldTile } from "./NotetypeFieldTile";
import {
  type FormErrors,
  type FormField,
  type NotetypeForm,
  withField,
  withNewField,
  withoutField,
} from "./notetypeForm";
import { texts } from "./texts";

interface NotetypeFieldListProps {
  form: NotetypeForm;
  onChange: Dispatch<SetStateAction<NotetypeForm>>;
  /** Errors by the key of their field. */
  errors?: FormErrors["fields"];
}

/** Edits the fields of a note type: names, order, options, adding and deleting. */
export function NotetypeFieldList({ form, onChange, errors }: NotetypeFieldListProps) {
  const say = useText();
  const language = useLanguage();
  const navigator = useNavigator();
  const clock = useAtomValue(clockProvider);
  const [addedKey, setAddedKey] = useState<number>();
  const isBuiltIn = form.before?.preventDeletion ?? false;

  const resetKind = (next: NotetypeForm): NotetypeForm => {
    if (next.originalStockKind === 0) return next;
    AppToast.info(texts.kindReset);
    return { ...next, originalStockKind: 0 };
  };

  const removeField = async ({ key, field }: FormField) => {
    if (!field.preventDeletion) {
      // The next one moves to its place.
      blockDoubleTap();
      return onChange(withoutField(form, key));
    }
    const kind = cardTypePresetFor(form.originalStockKind);
    for (const question of [
      { title: texts.removeProtected, body: texts.reallyRemoveProtected(field.name, say(kind.title)) },
      { title: commonTexts.confirmDelete, body: texts.confirmRemoval(field.name) },
    ])
      if (!(await navigator.confirm({ ...question, confirm: commonTexts.confirmDelete, danger: true })))
        return;
    onChange(resetKind(withoutField(form, key)));
  };

  const editOptions = async ({ key, field }: FormField) => {
    const options = await showFieldOptions(navigator, field.name, fieldOptionsOf(field));
    if (!options) return;
    const next = withField(form, key, options);
    onChange(field.preventDeletion && !options.preventDeletion ? resetKind(next) : next);
  };

  return (
    <>
      <FieldTiles
        form={form}
        onChange={onChange}
        tile={(each, handle) => (
          <NotetypeFieldTile
            field={each.field}
            originalStockKind={form.originalStockKind}
            isFixed={isBuiltIn && each.field.preventDeletion}
            isNew={each.key === addedKey}
            error={errors?.get(each.key)}
            handle={handle}
            onChange={(change) => onChange((latest) => withField(latest, each.key, change))}
            onOptions={() => editOptions(each)}
            onRemove={() => removeField(each)}
          />
        )}
      />
      <Button
        kind="secondary"
        wide
        icon={<AddIcon />}
        onClick={() => {
          const next = withNewField(form, { now: clock.now(), language });
          setAddedKey(next.fields.at(-1)?.key);
          onChange(next);
        }}
        className="mt-3"
      >
        {say(texts.addNewField)}
      </Button>
    </>
  );
}

interface FieldTilesProps {
  form: NotetypeForm;
  onChange: (form: NotetypeForm) => void;
  tile: (field: FormField, handle: ReactNode) => ReactNode;
}

function FieldTiles({ form, onChange, tile }: FieldTilesProps) {
  if (form.before?.preventDeletion)
    return (
      <ul className="flex flex-col gap-3">
        {form.fields.map((field) => (
          <li key={field.key}>{tile(field, null)}</li>
        ))}
      </ul>
    );
  return (
    <ReorderableList
      items={form.fields}
      keyOf={({ key }) => key}
      nameOf={({ field }) => field.name}
      onMove={(from, to) => onChange({ ...form, fields: moved(form.fields, from, to) })}
      className="flex flex-col gap-3"
    >
      {tile}
    </ReorderableList>
  );
}
