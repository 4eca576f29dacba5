import DeleteIcon from "~icons/material-symbols/delete-outline-rounded";
import EditIcon from "~icons/material-symbols/edit-outline-rounded";
import type { OcclusionShape } from "../../../core/text/OcclusionShape";
import { commonTexts } from "../../../core/ui/commonTexts";
import { useText } from "../../../core/ui/useText";
import { IconButton } from "../../../core/ui/widgets/IconButton";
import { Slider } from "../../../core/ui/widgets/Slider";
import { texts } from "./texts";

interface SelectedMaskBarProps {
  shape: OcclusionShape;
  onColour: () => void;
  onOpacity: (opacity: number) => void;
  onEditText: () => void;
  onDelete: () => void;
}

/** The tools for the selected mask. They are below the picture, so that they cover no mask. */
export function SelectedMaskBar({ shape, onColour, onOpacity, onEditText, onDelete }: SelectedMaskBarProps) {
  const say = useText();
  return (
    <div className="flex items-center">
      <span className="px-2 font-bold text-sm">#{shape.ordinal}</span>
      <IconButton
        icon={<span className="size-6 rounded-full border border-line" style={{ background: shape.fill }} />}
        label={say(texts.changeColour)}
        onClick={onColour}
      />
      <div className="min-w-0 flex-1">
        <Slider
          label={say(texts.opacity)}
          value={shape.opacity}
          min={0.05}
          max={1}
          step={0.05}
          onChange={(opacity) => onOpacity(Math.round(opacity * 100) / 100)}
        />
      </div>
      <span className="w-10 shrink-0 text-center text-muted text-xs">{Math.round(shape.opacity * 100)}%</span>
      {shape.kind === "text" && (
        <IconButton icon={<EditIcon />} label={say(texts.editText)} onClick={onEditText} />
      )}
      <IconButton
        icon={<DeleteIcon className="text-danger" />}
        label={say(commonTexts.delete)}
        onClick={onDelete}
      />
    </div>
  );
}
