import { type ReactNode, useEffect, useRef } from "react";
import { type NoteLayout, noteLayout } from "../../../core/db/notetypes/noteLayout";
import { notetypeListProvider } from "../../../core/db/notetypes/notetypeListProvider";
import { useAtomValue } from "../../../core/state/atom";
import { useText } from "../../../core/ui/useText";
import { notetypeDisplayName } from "../../notetypes/notetypeDisplayName";
import { availableNotetypes } from "../availableNotetypes";
import { takenNumbers, withField } from "../CreateCardState";
import { ImageOcclusionEditor } from "../occlusion/ImageOcclusionEditor";
import { texts } from "../texts";
import type { SelectingProps } from "./CardPlace";
import { CardSideEditor } from "./CardSideEditor";
import { ChoiceQuestionEditor } from "./ChoiceQuestionEditor";
import { ClozeTextEditor } from "./ClozeTextEditor";
import { FieldCard } from "./FieldCard";
import { MaskKindSwitch } from "./MaskKindSwitch";
import { type CardPartProps, NoteField } from "./NoteField";

/** Shows the editor for the note type, and the fields that it does not cover below. */
export function NoteEditor({ state, onChange, onSelect }: SelectingProps) {
  const say = useText();
  const { data: notetypes = [] } = useAtomValue(notetypeListProvider);
  const { selectedNotetype: notetype, selectedDeck } = state;
  const form = useRef<HTMLDivElement>(null);
  const switchToFocus = useRef<string>(undefined);
  // Another note type renders a new form, and the switch that had the focus is gone.
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs whenever the note type has changed
  useEffect(() => {
    const selector = switchToFocus.current;
    if (!selector) return;
    switchToFocus.current = undefined;
    // A frame later, the new switch can handle arrow keys.
    requestAnimationFrame(() => form.current?.querySelector<HTMLElement>(selector)?.focus());
  }, [notetype?.id]);
  if (!notetype) return null;
  const layout = noteLayout(notetype);
  const onSelectKind = (kind: number) => {
    const next = availableNotetypes(notetypes, selectedDeck?.id).find(
      (each) => each.originalStockKind === kind,
    );
    const focused = document.activeElement;
    if (focused?.matches("[role=radio]:focus-visible"))
      switchToFocus.current = "[role=radio][aria-checked=true]";
    else if (focused?.matches("[role=switch]:focus-visible")) switchToFocus.current = "[role=switch]";
    if (next) onSelect(next);
  };
  const props = { state, onChange };
  const editors: Record<NoteLayout["editor"], () => ReactNode> = {
    sides: () => <CardSideEditor {...props} onSelectKind={onSelectKind} />,
    cloze: () => <ClozeTextEditor {...props} onSelectKind={onSelectKind} />,
    choice: () => <ChoiceQuestionEditor {...props} />,
    occlusion: () => (
      <>
        {notetype.preventDeletion && <MaskKindSwitch isPicture onSelectKind={onSelectKind} />}
        <MaskEditor {...props} layout={layout} />
      </>
    ),
    fields: () => (
      <>
        <Heading>{say(texts.allFields(notetypeDisplayName(notetype), notetype.flds.length))}</Heading>
        {notetype.flds.map((field, position) => (
          <NoteField key={field.name} {...props} position={position} />
        ))}
      </>
    ),
  };
  return (
    <div key={notetype.id} ref={form} className="flex flex-col gap-3">
      {editors[layout.editor]()}
      {layout.editor !== "fields" && layout.extras.length > 0 && (
        <>
          <Heading>{say(texts.extraFields(layout.extras.length))}</Heading>
          {layout.extras.map((position) => (
            <NoteField key={position} {...props} position={position} />
          ))}
        </>
      )}
    </div>
  );
}

const Heading = ({ children }: { children: ReactNode }) => (
  <h2 className="mt-1 px-1 font-bold text-muted text-sm">{children}</h2>
);

function MaskEditor({ state, onChange, layout }: CardPartProps & { layout: NoteLayout }) {
  const say = useText();
  const { picture = 0, masks = 1 } = layout.positions;
  return (
    <FieldCard title={say(texts.pictureMask)} position={picture}>
      <ImageOcclusionEditor
        takenNumbers={state.stored ? takenNumbers(state.stored) : []}
        value={{ picture: state.fields[picture] ?? "", masks: state.fields[masks] ?? "" }}
        onChange={(value) =>
          onChange((now) => withField(withField(now, picture, value.picture), masks, value.masks))
        }
      />
    </FieldCard>
  );
}
