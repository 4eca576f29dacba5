import { useState } from "react";
import DeleteIcon from "~icons/material-symbols/delete-outline-rounded";
import NotesIcon from "~icons/material-symbols/description-outline-rounded";
import EditIcon from "~icons/material-symbols/edit-outline-rounded";
import LookIcon from "~icons/material-symbols/visibility-outline-rounded";
import type { NotetypeId } from "../../core/db/ids";
import type { AnkiNotetype, AnkiTemplate } from "../../core/db/notetypes/AnkiNotetype";
import { notetypeListProvider } from "../../core/db/notetypes/notetypeListProvider";
import { useAtomValue, useSetAtom } from "../../core/state/atom";
import { useNavigator } from "../../core/ui/navigator/navigatorProvider";
import { Page } from "../../core/ui/navigator/Page";
import { useClosePage } from "../../core/ui/navigator/useClosePage";
import { useText } from "../../core/ui/useText";
import { Button } from "../../core/ui/widgets/Button";
import { EmptyState } from "../../core/ui/widgets/EmptyState";
import { IconButton } from "../../core/ui/widgets/IconButton";
import { SegmentedSwitch } from "../../core/ui/widgets/SegmentedSwitch";
import { lookOf, looksProvider } from "../cards/templateLooks";
import { templateEditPage } from "../notetypes/pages";
import { RelatedNotes, useRelatedNotes } from "./RelatedNotes";
import { TemplateSummaryCard } from "./TemplateSummaryCard";
import { TemplateSwipePreview } from "./TemplateSwipePreview";
import { deleteTemplate } from "./templateActions";
import { texts } from "./texts";

interface AnkiTemplateDetailPageProps {
  notetypeId: NotetypeId;
  ord: number;
}

/** Shows a card template: a preview with the learner's notes, and a list of these notes. */
export function AnkiTemplateDetailPage({ notetypeId, ord }: AnkiTemplateDetailPageProps) {
  const say = useText();
  const { data: notetypes } = useAtomValue(notetypeListProvider);
  const notetype = notetypes?.find(({ id }) => id === notetypeId);
  const template = notetype?.tmpls.find((each) => each.ord === ord);
  if (notetype && template) return <TemplateDetails notetype={notetype} template={template} />;
  return (
    <Page title={say(texts.templateDetails)}>
      {notetypes && <EmptyState title={say(texts.templateGone)} />}
    </Page>
  );
}

interface TemplateDetailsProps {
  notetype: AnkiNotetype;
  template: AnkiTemplate;
}

function TemplateDetails({ notetype, template }: TemplateDetailsProps) {
  const say = useText();
  const navigator = useNavigator();
  const close = useClosePage();
  const remove = useSetAtom(deleteTemplate);
  const { data: looks } = useAtomValue(looksProvider);
  const [tab, setTab] = useState<"preview" | "notes">("preview");
  const [isFlipped, setFlipped] = useState(false);
  const { selecting, ...notes } = useRelatedNotes(notetype.id);
  return (
    <Page
      title={selecting?.title ?? say(texts.templateDetails)}
      actions={
        selecting?.actions ?? (
          <IconButton
            icon={<DeleteIcon />}
            label={say(texts.deleteTemplate)}
            onClick={async () => (await remove({ notetype, template })) && close()}
            className={template.preventDeletion ? "text-muted opacity-50" : undefined}
          />
        )
      }
      footer={
        selecting?.footer ?? (
          <Button
            wide
            icon={template.preventDeletion ? <LookIcon /> : <EditIcon />}
            onClick={() => navigator.push(templateEditPage, { notetypeId: notetype.id, ord: template.ord })}
          >
            {say(template.preventDeletion ? texts.look : texts.editTemplate)}
          </Button>
        )
      }
    >
      <div className="flex flex-col gap-4">
        <TemplateSummaryCard notetype={notetype} template={template} />
        <SegmentedSwitch
          label={say(texts.templateDetails)}
          options={[
            { value: "preview", label: say(texts.previewTab), icon: <LookIcon /> },
            { value: "notes", label: say(texts.notesTab), icon: <NotesIcon /> },
          ]}
          value={tab}
          onChange={(next) => {
            notes.selection.actions.end();
            setTab(next);
          }}
        />
        {tab === "preview" ? (
          <TemplateSwipePreview
            notetype={notetype}
            template={template}
            look={looks && lookOf(looks, { notetypeId: notetype.id, ord: template.ord })}
            className="h-90"
            isFlipped={isFlipped}
            onFlip={setFlipped}
            hasHint
          />
        ) : (
          <RelatedNotes notetypeId={notetype.id} {...notes} />
        )}
      </div>
    </Page>
  );
}
