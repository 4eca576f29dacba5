import CheckedIcon from "~icons/material-symbols/check-circle-rounded";
import CircleIcon from "~icons/material-symbols/circle-outline";
import LockIcon from "~icons/material-symbols/lock-outline";
import SwapIcon from "~icons/material-symbols/swap-vert-rounded";
import type { AnkiNotetype } from "../../../core/db/notetypes/AnkiNotetype";
import { noteLayout } from "../../../core/db/notetypes/noteLayout";
import type { Text } from "../../../core/text/Text";
import { AppToast } from "../../../core/ui/AppToast";
import { useText } from "../../../core/ui/useText";
import { ChoiceChip } from "../../../core/ui/widgets/Chip";
import { IconButton } from "../../../core/ui/widgets/IconButton";
import { SegmentedSwitch } from "../../../core/ui/widgets/SegmentedSwitch";
import {
  type CardModeChoice,
  type CreateCardState,
  cardModeOf,
  fieldOf,
  hasReverseCard,
  stockKindOfMode,
  withField,
} from "../CreateCardState";
import { texts } from "../texts";
import { type CardPartProps, NoteField } from "./NoteField";

type SideTexts = Record<"front" | "back", { title: Text; hint: Text; note?: Text }>;

const twoWays: SideTexts = {
  front: { title: texts.sideA, hint: texts.sideAHint },
  back: { title: texts.sideB, hint: texts.sideBHint },
};
const sideTexts: Record<CardModeChoice, SideTexts> = {
  basic: {
    front: { title: texts.front, hint: texts.frontHint },
    back: { title: texts.back, hint: texts.backHint },
  },
  reversed: twoWays,
  optionalReversed: twoWays,
  typeAnswer: {
    front: { title: texts.typeQuestion, hint: texts.typeQuestionHint },
    back: { title: texts.typeAnswer, hint: texts.typeAnswerHint, note: texts.typeAnswerNote },
  },
};

interface CardSideEditorProps extends CardPartProps {
  /** Switches to another built-in note type with two sides. */
  onSelectKind: (stockKind: number) => void;
}

/** Edits a note with two sides, and in which directions it is asked. */
export function CardSideEditor({ state, onChange, onSelectKind }: CardSideEditorProps) {
  const notetype = state.selectedNotetype!;
  const { question = 0, back } = noteLayout(notetype).positions;
  // The learner's own note types use the names of their fields.
  const sides = notetype.preventDeletion ? sideTexts[cardModeOf(notetype)] : undefined;
  return (
    <div className="flex flex-col gap-3">
      <NoteField state={state} onChange={onChange} position={question} {...sides?.front} />
      {back !== undefined && (
        // Before the row that is shown above it, so that Tab leads from one side to the other.
        <div className="order-last">
          <NoteField state={state} onChange={onChange} position={back} {...sides?.back} />
        </div>
      )}
      <ModeRow notetype={notetype} state={state} onChange={onChange} onSelectKind={onSelectKind} />
    </div>
  );
}

function ModeRow({
  notetype,
  state,
  onChange,
  onSelectKind,
}: CardSideEditorProps & { notetype: AnkiNotetype }) {
  const say = useText();
  const mode = cardModeOf(notetype);
  const isLocked = hasReverseCard(state);
  const select = (next: CardModeChoice) => {
    if (isLocked && next === "basic") AppToast.info(texts.modeLocked);
    else onSelectKind(stockKindOfMode[next]);
  };
  return (
    <div className="flex flex-wrap items-center gap-x-1 gap-y-2">
      {notetype.preventDeletion && (
        <div className="min-w-0 flex-[1_1_12rem]">
          <SegmentedSwitch
            label={say(texts.cardMode)}
            options={[
              { value: "basic", label: say(texts.single), isLocked },
              { value: "reversed", label: say(texts.reversible) },
              { value: "optionalReversed", label: say(texts.optional) },
            ]}
            value={mode as string}
            onChange={(next) => select(next as CardModeChoice)}
          />
        </div>
      )}
      {(mode === "basic" || mode === "typeAnswer") && (
        <IconButton
          icon={<SwapIcon />}
          label={say(texts.swapSides)}
          className="text-muted"
          onClick={() => onChange(withSidesSwapped)}
        />
      )}
      {mode === "optionalReversed" && <ReverseChip state={state} onChange={onChange} isLocked={isLocked} />}
    </div>
  );
}

function ReverseChip({ state, onChange, isLocked }: CardPartProps & { isLocked: boolean }) {
  const say = useText();
  const position = noteLayout(state.selectedNotetype!).positions.addReverse ?? -1;
  const isOn = fieldOf(state, "addReverse").trim() !== "";
  const Icon = isOn ? (isLocked ? LockIcon : CheckedIcon) : CircleIcon;
  const toggle = () => {
    if (isOn && isLocked) AppToast.info(texts.reverseLocked);
    else onChange((now) => withField(now, position, isOn ? "" : "y"));
  };
  return (
    <ChoiceChip icon={<Icon />} selected={isOn} onTap={toggle}>
      {say(texts.makeReverse)}
    </ChoiceChip>
  );
}

function withSidesSwapped(state: CreateCardState): CreateCardState {
  const { question = 0, back = 1 } = noteLayout(state.selectedNotetype!).positions;
  const { [question]: front = "", [back]: behind = "" } = state.fields;
  return withField(withField(state, question, behind), back, front);
}
