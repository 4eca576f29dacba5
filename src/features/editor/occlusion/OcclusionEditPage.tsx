import { useEffect, useState, useSyncExternalStore } from "react";
import CheckIcon from "~icons/material-symbols/check-rounded";
import CloseIcon from "~icons/material-symbols/close-rounded";
import UndoIcon from "~icons/material-symbols/undo-rounded";
import { useAtomValue } from "../../../core/state/atom";
import { clockProvider } from "../../../core/state/services";
import { nextTimeId } from "../../../core/text/nextTimeId";
import type { OcclusionShape } from "../../../core/text/OcclusionShape";
import { commonTexts } from "../../../core/ui/commonTexts";
import { takeLostFocus } from "../../../core/ui/navigator/focusTitle";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { useClosePage } from "../../../core/ui/navigator/useClosePage";
import { useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { IconButton } from "../../../core/ui/widgets/IconButton";
import type { OcclusionEditParams } from "../pages";
import { MaskColourSheet } from "./MaskColourSheet";
import { MaskTextDialog } from "./MaskTextDialog";
import { OcclusionBoard, type OcclusionTool } from "./OcclusionBoard";
import { OcclusionCanvas } from "./OcclusionCanvas";
import { OcclusionToolbar } from "./OcclusionToolbar";
import { SelectedMaskBar } from "./SelectedMaskBar";
import { texts } from "./texts";
import { usePictureUrl } from "./usePictureUrl";

const hints: Record<OcclusionTool, typeof texts.drawHint> = {
  select: texts.selectHint,
  rect: texts.drawHint,
  ellipse: texts.drawHint,
  brush: texts.drawHint,
  pin: texts.tapHint,
  text: texts.tapHint,
};

/** Edits the masks of a picture, and returns them. */
export function OcclusionEditPage({ picture, onChange, ...masks }: OcclusionEditParams) {
  const say = useText();
  const navigator = useNavigator();
  const close = useClosePage<readonly OcclusionShape[]>();
  const clock = useAtomValue(clockProvider);
  const url = usePictureUrl(picture);
  const [isBroken, setBroken] = useState(false);
  const [board] = useState(() => {
    const newBoard: OcclusionBoard = new OcclusionBoard({
      ...masks,
      newId: () => nextTimeId(clock.now()),
      onTextWanted: async (at) => {
        const text = await navigator.showDialog<string>((close) => <MaskTextDialog onClose={close} />);
        if (text) newBoard.addText(at, text);
      },
    });
    return newBoard;
  });
  const state = useSyncExternalStore(board.subscribe, board.getState);
  useEffect(() => onChange(state.shapes), [onChange, state.shapes]);

  const finish = () => close(board.getState().shapes);
  const chooseColour = async () => {
    const fill = await navigator.showSheet<string>((choose) => (
      <MaskColourSheet current={board.selected?.fill ?? state.fill} onChoose={choose} />
    ));
    if (fill) board.chooseFill(fill);
  };
  const { selected } = board;
  const editText = async () => {
    const text = await navigator.showDialog<string>((close) => (
      <MaskTextDialog initial={selected?.text} onClose={close} />
    ));
    if (text) board.changeText(text);
  };
  const remove = async () => {
    if (!selected) return;
    const isSure = await navigator.confirm({
      title: texts.deleteMask,
      body: texts.reallyDelete(selected.ordinal),
      confirm: commonTexts.delete,
      danger: true,
    });
    if (isSure) board.removeSelected();
  };

  return (
    <main className="flex h-full flex-col gap-2 bg-page px-3 pt-[env(safe-area-inset-top)] pb-[max(0.75rem,env(safe-area-inset-bottom))]">
      <header className="-mx-1 flex min-h-13 items-center gap-1">
        <IconButton icon={<CloseIcon />} label={say(commonTexts.close)} onClick={finish} />
        <h1 ref={takeLostFocus} className="line-clamp-2 min-w-0 flex-1 font-bold text-base">
          {say(texts.editMasks(state.shapes.length))}
        </h1>
        <IconButton
          icon={<UndoIcon />}
          label={say(texts.undo)}
          disabled={!state.canUndo}
          onClick={() => board.undo()}
        />
        <Button
          icon={<CheckIcon className="hidden text-lg min-[360px]:block" />}
          onClick={finish}
          className="px-4"
        >
          {say(texts.done)}
        </Button>
      </header>
      <div className="relative min-h-0 flex-1">
        {url === null || isBroken ? (
          <p role="alert" className="flex h-full items-center justify-center px-8 text-center text-muted">
            {say(texts.pictureMissing)}
          </p>
        ) : (
          <OcclusionCanvas board={board} state={state} url={url} onPictureFailed={() => setBroken(true)} />
        )}
        <ul aria-label={say(texts.masks)} className="sr-only">
          {state.shapes.map(({ id, ordinal, text }) => (
            <li key={id}>
              <button type="button" aria-pressed={id === state.selectedId} onClick={() => board.select(id)}>
                {say(texts.mask(ordinal, text))}
              </button>
            </li>
          ))}
        </ul>
      </div>
      <div className="flex min-h-11 flex-col justify-center">
        {selected ? (
          <SelectedMaskBar
            shape={selected}
            onColour={chooseColour}
            onOpacity={(opacity) => board.chooseOpacity(opacity)}
            onEditText={editText}
            onDelete={remove}
          />
        ) : (
          <p className="text-balance px-2 text-center text-muted text-sm">{say(hints[state.tool])}</p>
        )}
      </div>
      <OcclusionToolbar
        tool={state.tool}
        onTool={(tool) => board.chooseTool(tool)}
        fill={selected?.fill ?? state.fill}
        onColour={chooseColour}
        selectedOrdinal={selected?.ordinal}
        maskCount={state.shapes.length}
        onPrevious={() => board.selectNeighbour(-1)}
        onNext={() => board.selectNeighbour(1)}
      />
    </main>
  );
}
