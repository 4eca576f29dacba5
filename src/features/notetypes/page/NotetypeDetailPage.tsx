import { type ReactNode, useState } from "react";
import PromptsIcon from "~icons/material-symbols/auto-awesome-outline-rounded";
import DeleteIcon from "~icons/material-symbols/delete-outline-rounded";
import EditIcon from "~icons/material-symbols/edit-outline-rounded";
import MoreIcon from "~icons/material-symbols/more-vert";
import type { NotetypeId } from "../../../core/db/ids";
import type { AnkiNotetype } from "../../../core/db/notetypes/AnkiNotetype";
import { notetypeListProvider } from "../../../core/db/notetypes/notetypeListProvider";
import { hasAiProvider } from "../../../core/net/hasAiProvider";
import { useAtomValue, useSetAtom } from "../../../core/state/atom";
import { AppToast } from "../../../core/ui/AppToast";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { Page } from "../../../core/ui/navigator/Page";
import { useClosePage } from "../../../core/ui/navigator/useClosePage";
import { useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { Card } from "../../../core/ui/widgets/Card";
import { EmptyState } from "../../../core/ui/widgets/EmptyState";
import { IconButton } from "../../../core/ui/widgets/IconButton";
import { Row } from "../../../core/ui/widgets/Row";
import { SegmentedSwitch } from "../../../core/ui/widgets/SegmentedSwitch";
import { Sheet } from "../../../core/ui/widgets/Sheet";
import { userPromptCount } from "../../ai/prompts/AiPromptRepository";
import { aiPromptListPage } from "../../ai/prompts/pages";
import { notetypeNotesPage } from "../../browser/pages";
import { NotetypeTemplateList } from "../../templates/NotetypeTemplateList";
import { RelatedNotes, useRelatedNotes } from "../../templates/RelatedNotes";
import { NotetypeIcon } from "../NotetypeIcon";
import { noteCountsByNotetypeProvider } from "../notetypeCounts";
import { notetypeDisplayName } from "../notetypeDisplayName";
import { OriginChip } from "../OriginChip";
import { notetypeEditPage, templateListPage } from "../pages";
import { AnkiNoteTypeFields } from "./AnkiNoteTypeFields";
import { deleteNotetype } from "./notetypeActions";
import { texts } from "./texts";

/** Shows a note type with its fields, card templates and notes. */
export function NotetypeDetailPage({ notetypeId }: { notetypeId: NotetypeId }) {
  const say = useText();
  const { data: notetypes } = useAtomValue(notetypeListProvider);
  const notetype = notetypes?.find(({ id }) => id === notetypeId);
  if (notetype) return <NotetypeDetails notetype={notetype} />;
  return (
    <Page title={say(texts.notetypeDetails)}>
      {notetypes && <EmptyState title={say(texts.notetypeGone)} />}
    </Page>
  );
}

type Tab = "fields" | "templates" | "notes";

function NotetypeDetails({ notetype }: { notetype: AnkiNotetype }) {
  const say = useText();
  const navigator = useNavigator();
  const close = useClosePage();
  const remove = useSetAtom(deleteNotetype);
  const [tab, setTab] = useState<Tab>("fields");
  const { selecting, ...notes } = useRelatedNotes(notetype.id);
  const edit = () => navigator.push(notetypeEditPage, { notetypeId: notetype.id });
  const openActions = async () => {
    const action = await navigator.showSheet<NotetypeAction>((answer) => (
      <NotetypeActions notetype={notetype} onChoose={answer} />
    ));
    if (action === "prompts") await navigator.push(aiPromptListPage, { notetypeId: notetype.id });
    if (action === "edit") edit();
    if (action === "delete" && (await remove(notetype))) close();
  };
  return (
    <Page
      title={selecting?.title ?? say(texts.notetypeDetails)}
      actions={
        selecting?.actions ?? (
          <IconButton icon={<MoreIcon />} label={say(texts.moreActions)} onClick={openActions} />
        )
      }
      footer={
        selecting?.footer ?? (
          <Button wide icon={<EditIcon />} onClick={edit}>
            {say(texts.editNotetype)}
          </Button>
        )
      }
    >
      <div className="flex flex-col gap-4">
        <NotetypeDetailHeaderCard notetype={notetype} />
        <SegmentedSwitch<Tab>
          label={say(texts.notetypeDetails)}
          options={[
            { value: "fields", label: say(texts.fieldsTab) },
            { value: "templates", label: say(texts.templatesTab) },
            { value: "notes", label: say(texts.notesTab) },
          ]}
          value={tab}
          onChange={(next) => {
            notes.selection.actions.end();
            setTab(next);
          }}
        />
        <div>
          {tab === "fields" && <AnkiNoteTypeFields notetype={notetype} />}
          {tab === "templates" && <NotetypeTemplateList notetype={notetype} />}
          {tab === "notes" && <RelatedNotes notetypeId={notetype.id} {...notes} />}
        </div>
      </div>
    </Page>
  );
}

function NotetypeDetailHeaderCard({ notetype }: { notetype: AnkiNotetype }) {
  const say = useText();
  const navigator = useNavigator();
  const { data: noteCounts } = useAtomValue(noteCountsByNotetypeProvider);
  const { id: notetypeId, tmpls } = notetype;
  const hasAi = useAtomValue(hasAiProvider) !== false;
  const { data: prompts } = useAtomValue(userPromptCount(notetypeId));
  return (
    <Card>
      <div className="flex flex-wrap items-center gap-x-3 gap-y-1.5">
        <NotetypeIcon notetype={notetype} />
        <h2 className="min-w-0 flex-[1_1_7rem] font-bold text-lg">{say(notetypeDisplayName(notetype))}</h2>
        <OriginChip of={notetype} />
      </div>
      <div className="-mx-1 mt-3 flex divide-x divide-line/70 border-line/60 border-t pt-2">
        <Figure onTap={() => navigator.push(templateListPage, { notetypeId })}>
          {say(texts.templateCount(tmpls.length))}
        </Figure>
        <Figure onTap={() => navigator.push(notetypeNotesPage, { notetypeId })}>
          {say(texts.noteCount(noteCounts?.get(notetypeId) ?? 0))}
        </Figure>
        {hasAi && (
          <Figure onTap={() => navigator.push(aiPromptListPage, { notetypeId })}>
            {say(texts.promptCount(prompts ?? 0))}
          </Figure>
        )}
      </div>
    </Card>
  );
}

function Figure({ onTap, children }: { onTap: () => void; children: ReactNode }) {
  return (
    <button
      type="button"
      onClick={onTap}
      className="min-h-11 flex-1 break-keep px-2 font-bold text-brand text-base"
    >
      {children}
    </button>
  );
}

type NotetypeAction = "prompts" | "edit" | "delete";

interface NotetypeActionsProps {
  notetype: AnkiNotetype;
  onChoose: (action: NotetypeAction) => void;
}

function NotetypeActions({ notetype, onChoose }: NotetypeActionsProps) {
  const say = useText();
  const hasAi = useAtomValue(hasAiProvider) !== false;
  const { preventDeletion } = notetype;
  return (
    <Sheet title={say(notetypeDisplayName(notetype))}>
      <div className="-mx-4">
        {hasAi && (
          <Row
            icon={<PromptsIcon />}
            title={say(texts.managePrompts)}
            chevron={false}
            onTap={() => onChoose("prompts")}
          />
        )}
        <Row
          icon={<EditIcon />}
          title={say(texts.editThisNotetype)}
          chevron={false}
          onTap={() => onChoose("edit")}
        />
        <div className={preventDeletion ? "opacity-45" : undefined}>
          <Row
            icon={<DeleteIcon />}
            title={say(texts.deleteThisNotetype)}
            danger={!preventDeletion}
            chevron={false}
            onTap={() => (preventDeletion ? AppToast.warning(texts.builtInStays) : onChoose("delete"))}
          />
        </div>
      </div>
    </Sheet>
  );
}
