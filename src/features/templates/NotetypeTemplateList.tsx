import { useState } from "react";
import AddIcon from "~icons/material-symbols/add-rounded";
import TemplatesIcon from "~icons/material-symbols/dashboard-customize-outline-rounded";
import DeleteIcon from "~icons/material-symbols/delete-outline-rounded";
import EditIcon from "~icons/material-symbols/edit-outline-rounded";
import LookIcon from "~icons/material-symbols/visibility-outline-rounded";
import type { AnkiNotetype } from "../../core/db/notetypes/AnkiNotetype";
import { whyNoMoreTemplates } from "../../core/db/notetypes/AnkiNotetypeRepository";
import { useAtomValue, useSetAtom } from "../../core/state/atom";
import { commonTexts } from "../../core/ui/commonTexts";
import { useNavigator } from "../../core/ui/navigator/navigatorProvider";
import { useLanguage, useText } from "../../core/ui/useText";
import { Button } from "../../core/ui/widgets/Button";
import { ChipRow, ChoiceChip } from "../../core/ui/widgets/Chip";
import { EmptyState } from "../../core/ui/widgets/EmptyState";
import { SwipePager } from "../../core/ui/widgets/SwipePager";
import { StudyFlipCard } from "../cards/StudyFlipCard";
import { lookOf, looksProvider } from "../cards/templateLooks";
import { templateDisplayName } from "../notetypes/notetypeDisplayName";
import { templateEditPage } from "../notetypes/pages";
import { notetypePreviewNotesProvider, previewItem, sampleNote } from "./previewData";
import { deleteTemplate } from "./templateActions";
import { texts } from "./texts";

/** Shows the templates of a note type, each as a card of the newest note. */
export function NotetypeTemplateList({ notetype }: { notetype: AnkiNotetype }) {
  const say = useText();
  const language = useLanguage();
  const navigator = useNavigator();
  const remove = useSetAtom(deleteTemplate);
  const { data: notes } = useAtomValue(notetypePreviewNotesProvider(notetype.id));
  const { data: looks } = useAtomValue(looksProvider);
  const lookAt = (ord: number) => looks && lookOf(looks, { notetypeId: notetype.id, ord });
  const [chosenIndex, setChosenIndex] = useState(0);
  const [isFlipped, setFlipped] = useState(false);
  const { id: notetypeId, tmpls, preventDeletion } = notetype;
  const canHaveMore = !preventDeletion && whyNoMoreTemplates(notetype) === undefined;
  const create = async () => {
    const saved = await navigator.push(templateEditPage, { notetypeId });
    if (saved) setChosenIndex(tmpls.length);
  };
  if (tmpls.length === 0)
    return (
      <EmptyState
        icon={<TemplatesIcon />}
        title={say(texts.noTemplates)}
        body={say(texts.noTemplatesBody)}
        action={canHaveMore && <Button onClick={create}>{say(texts.createTemplate)}</Button>}
      />
    );
  const index = Math.min(chosenIndex, tmpls.length - 1);
  const template = tmpls[index]!;
  const note = notes?.[0] ?? sampleNote(notetype, language);
  return (
    <div className="flex flex-col gap-3">
      <ChipRow>
        {tmpls.map((each, position) => (
          <ChoiceChip
            key={each.ord}
            selected={position === index}
            onTap={() => setChosenIndex(position)}
            onLongPress={() => remove({ notetype, template: each })}
          >
            {say(templateDisplayName(notetype, each))}
          </ChoiceChip>
        ))}
        {canHaveMore && (
          <ChoiceChip icon={<AddIcon />} selected={false} onTap={create}>
            {say(texts.addTemplate)}
          </ChoiceChip>
        )}
      </ChipRow>
      <SwipePager count={tmpls.length} index={index} onChange={setChosenIndex} className="h-80">
        {(position) => (
          <div className="h-full px-1 pb-2">
            <StudyFlipCard
              item={previewItem(notetype, tmpls[position]!, note, lookAt(tmpls[position]!.ord))}
              isFlipped={isFlipped}
              onTap={() => setFlipped(!isFlipped)}
              isBare
            />
          </div>
        )}
      </SwipePager>
      <div className="flex gap-2 *:flex-1">
        {!template.preventDeletion && (
          <Button kind="danger" icon={<DeleteIcon />} onClick={() => remove({ notetype, template })}>
            {say(commonTexts.delete)}
          </Button>
        )}
        <Button
          kind="secondary"
          icon={template.preventDeletion ? <LookIcon /> : <EditIcon />}
          onClick={() => navigator.push(templateEditPage, { notetypeId, ord: template.ord })}
        >
          {say(template.preventDeletion ? texts.look : commonTexts.edit)}
        </Button>
      </div>
    </div>
  );
}
