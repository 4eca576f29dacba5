import type { ReactNode } from "react";
import AnswerIcon from "~icons/material-symbols/check-circle-outline-rounded";
import DeleteIcon from "~icons/material-symbols/delete-outline-rounded";
import EditIcon from "~icons/material-symbols/edit-outline-rounded";
import QuestionIcon from "~icons/material-symbols/lightbulb-outline-rounded";
import type { AnkiNotetype } from "../../../core/db/notetypes/AnkiNotetype";
import { replaceClozeMarkers, revealClozes } from "../../../core/text/cloze";
import { isBlankHtml } from "../../../core/text/html";
import { sameInBoth, type Text } from "../../../core/text/Text";
import { classes } from "../../../core/ui/classes";
import { commonTexts } from "../../../core/ui/commonTexts";
import { useText } from "../../../core/ui/useText";
import { Checkbox } from "../../../core/ui/widgets/Checkbox";
import { Chip } from "../../../core/ui/widgets/Chip";
import { IconButton } from "../../../core/ui/widgets/IconButton";
import { fieldDisplayLabel } from "../../notetypes/fieldDisplayLabel";
import { notetypeDisplayName } from "../../notetypes/notetypeDisplayName";
import { NativeHtmlText } from "../../render/view/native/FlowText";
import type { AiCardDraft, DraftField } from "./AiCardDraft";
import { sidesOf } from "./placeTexts";
import { texts } from "./texts";

interface DraftTileProps {
  number: number;
  draft: AiCardDraft;
  notetype: AnkiNotetype;
  /** Why the draft cannot be saved yet. */
  problem?: Text;
  onToggle: () => void;
  /** Edits one field, or the whole card without `field`. */
  onEdit: (field?: string) => void;
  onRemove: () => void;
}

/** A draft with the text of all its fields. */
export function DraftTile({ number, draft, notetype, problem, onToggle, onEdit, onRemove }: DraftTileProps) {
  const say = useText();
  const { front, back } = sidesOf(draft.fields);
  const label = (field: DraftField) => say(labelOf(field.name, notetype));
  // Empty fields become small buttons, except for question and answer.
  const emptyFields = draft.fields.filter(
    (field) => field !== front && field !== back && isBlankHtml(field.text),
  );
  return (
    <article
      className={classes(
        "rounded-[1.25rem] border bg-surface pb-2 shadow-card transition duration-200",
        draft.selected ? "border-brand/60" : "border-line/60 opacity-60",
      )}
    >
      <header className="flex items-center gap-2 pr-1 pl-4">
        <div className="min-w-0 flex-1">
          <Checkbox checked={draft.selected} onChange={onToggle}>
            <span className="flex items-center gap-2">
              <span className="font-bold text-muted tabular-nums">#{number}</span>
              <Chip tone="brand">
                {draft.notetypeId === undefined && draft.notetypeName
                  ? draft.notetypeName
                  : say(notetypeDisplayName(notetype))}
              </Chip>
            </span>
          </Checkbox>
        </div>
        <IconButton
          icon={<EditIcon />}
          label={say(commonTexts.edit)}
          className="text-muted text-xl"
          onClick={() => onEdit()}
        />
        <IconButton
          icon={<DeleteIcon />}
          label={say(commonTexts.delete)}
          className="text-muted text-xl"
          onClick={onRemove}
        />
      </header>
      {draft.fields
        .filter((field) => !emptyFields.includes(field))
        .map((field) => (
          <Side
            key={field.name}
            icon={
              field === front ? <QuestionIcon className="text-brand" /> : field === back && <AnswerIcon />
            }
            label={label(field)}
            onTap={() => onEdit(field.name)}
          >
            <FieldText
              text={field.text}
              className={field === front ? "font-semibold text-base" : "text-sm"}
            />
          </Side>
        ))}
      {emptyFields.length > 0 && (
        <div className="flex flex-wrap gap-2 px-4 py-1.5">
          {emptyFields.map((field) => (
            <button
              key={field.name}
              type="button"
              onClick={() => onEdit(field.name)}
              className="inline-flex min-h-9 max-w-full items-center gap-1 rounded-full border border-line px-3 text-muted text-xs"
            >
              <EditIcon className="shrink-0" />
              <span className="truncate">
                {label(field)}: <i>{say(texts.tapToFill)}</i>
              </span>
            </button>
          ))}
        </div>
      )}
      {problem && (
        <p role="alert" className="px-4 py-1.5 font-semibold text-danger text-sm">
          {say(problem)}
        </p>
      )}
    </article>
  );
}

export function labelOf(name: string, notetype: AnkiNotetype): Text {
  const field = notetype.flds.find((each) => each.name === name);
  return field ? fieldDisplayLabel(notetype, field) : sameInBoth(name);
}

interface SideProps {
  icon?: ReactNode;
  label: string;
  onTap: () => void;
  children: ReactNode;
}

function Side({ icon, label, onTap, children }: SideProps) {
  return (
    <div className="relative border-line/60 px-4 py-2 transition-colors active:bg-raised [&+&]:border-t">
      {/* Covers the text, which may contain buttons of its own. */}
      <button type="button" aria-label={label} onClick={onTap} className="absolute inset-0 z-10" />
      <p className="mb-0.5 flex items-center gap-1 font-bold text-muted text-xs">
        {icon}
        {label}
      </p>
      {children}
    </div>
  );
}

/** Shows the text as on the card, with all blanks revealed. */
function FieldText({ text, className }: { text: string; className: string }) {
  const say = useText();
  if (isBlankHtml(text)) return <p className="text-muted text-sm italic">{say(texts.tapToFill)}</p>;
  const html = replaceClozeMarkers(
    text,
    ({ content }) => `<span class="cloze">${revealClozes(content)}</span>`,
  );
  return (
    <div inert className={classes("card-view wrap-anywhere", className)}>
      <NativeHtmlText html={html} />
    </div>
  );
}
