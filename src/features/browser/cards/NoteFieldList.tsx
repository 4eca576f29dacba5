import CheckedIcon from "~icons/material-symbols/check-circle-rounded";
import CircleIcon from "~icons/material-symbols/circle-outline";
import type { AnkiNote } from "../../../core/db/AnkiNote";
import type { AnkiNotetype } from "../../../core/db/notetypes/AnkiNotetype";
import { noteLayout } from "../../../core/db/notetypes/noteLayout";
import { markClozes } from "../../../core/text/cloze";
import { isBlankHtml } from "../../../core/text/html";
import { useText } from "../../../core/ui/useText";
import { Card } from "../../../core/ui/widgets/Card";
import { OcclusionPreviewCard } from "../../editor/occlusion/OcclusionPreviewCard";
import { fieldDisplayLabel } from "../../notetypes/fieldDisplayLabel";
import { AnkiTokenStreamParser } from "../../render/AnkiTokenStreamParser";
import { splitFieldText } from "../../render/splitFieldText";
import { TokenText } from "../../render/view/native/FlowText";
import { cardTexts } from "./cardTexts";

interface NoteFieldListProps {
  note: Pick<AnkiNote, "flds">;
  /** If it is `undefined`, the fields have no names. */
  notetype?: AnkiNotetype;
}

export function NoteFieldList({ note, notetype }: NoteFieldListProps) {
  const say = useText();
  const names = notetype?.flds.map((field) => say(fieldDisplayLabel(notetype, field))) ?? [];
  const picture = note.flds.flatMap(splitFieldText).find((piece) => piece.kind === "picture")?.src;
  const allFields = note.flds.map((text, index) => ({ text, index }));
  const { extras = [], positions: { addReverse } = {} } = notetype ? noteLayout(notetype) : {};
  const renderFields = (fields: typeof allFields) => (
    <Card className="py-1">
      <dl className="divide-y divide-line/60">
        {fields.map(({ text, index }) => (
          <div key={index} className="py-3">
            {notetype && (
              <dt className="mb-1 font-bold text-muted text-xs">
                {names[index] ?? say(cardTexts.unnamedField(index + 1))}
              </dt>
            )}
            <dd className="card-view wrap-anywhere text-sm">
              {index === addReverse ? (
                <AddReverseState isOn={text.trim() !== ""} />
              ) : (
                <FieldContent text={text} picture={picture} />
              )}
            </dd>
          </div>
        ))}
      </dl>
    </Card>
  );
  const extraFields = allFields.filter(({ index }) => extras.includes(index));
  return (
    <>
      {renderFields(allFields.filter(({ index }) => !extras.includes(index)))}
      {extraFields.length > 0 && (
        <>
          <h2 className="mt-4 mb-2 px-1 font-bold text-muted text-sm">{say(cardTexts.moreFields)}</h2>
          {renderFields(extraFields)}
        </>
      )}
    </>
  );
}

/** Any text in this field means that the note also has a reversed card. */
function AddReverseState({ isOn }: { isOn: boolean }) {
  const say = useText();
  const Icon = isOn ? CheckedIcon : CircleIcon;
  return (
    <span className="flex items-center gap-1.5">
      <Icon className={isOn ? "text-brand text-lg" : "text-lg text-muted"} />
      {say(isOn ? cardTexts.reverseOn : cardTexts.reverseOff)}
    </span>
  );
}

function FieldContent({ text, picture = "" }: { text: string; picture?: string }) {
  const say = useText();
  if (text.includes("image-occlusion:")) return <OcclusionPreviewCard picture={picture} masks={text} />;
  const tokens = AnkiTokenStreamParser.parse(markClozes(text));
  if (tokens.every((token) => token.kind === "text" && isBlankHtml(token.text)))
    return <span className="text-muted">{say(cardTexts.emptyField)}</span>;
  return <TokenText tokens={tokens} />;
}
