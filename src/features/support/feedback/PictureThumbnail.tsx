import CloseIcon from "~icons/material-symbols/close-rounded";
import { removingOne } from "../../../core/ui/doubleTap";
import { useObjectUrl } from "../../../core/ui/useObjectUrl";
import { useText } from "../../../core/ui/useText";
import { texts } from "./texts";

/** An attached picture, with a button to remove it. */
export function PictureThumbnail({
  file,
  size,
  onRemove,
}: {
  file: File;
  size: number;
  onRemove: () => void;
}) {
  const say = useText();
  const url = useObjectUrl(file);
  return (
    <span className="relative shrink-0" style={{ width: size, height: size }}>
      {url && <img src={url} alt={file.name} className="size-full rounded-xl object-cover" />}
      <button
        type="button"
        aria-label={say(texts.removeImage)}
        onClick={removingOne(onRemove)}
        className="absolute -top-2 -right-2 flex size-7 items-center justify-center rounded-full text-white after:absolute after:-inset-2"
      >
        <span className="flex size-5 items-center justify-center rounded-full bg-black/65 text-sm">
          <CloseIcon />
        </span>
      </button>
    </span>
  );
}
