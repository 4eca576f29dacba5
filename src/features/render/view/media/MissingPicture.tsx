import BrokenImageIcon from "~icons/material-symbols/broken-image-outline-rounded";
import { useText } from "../../../../core/ui/useText";
import { mediaNamesOf } from "./mediaReference";
import { texts } from "./texts";

export function MissingPicture({ name, isVideo }: { name: string; isVideo?: boolean }) {
  const say = useText();
  const missing = isVideo ? texts.videoMissing : texts.pictureMissing;
  return (
    <span className="card-picture-note">
      <BrokenImageIcon className="shrink-0 text-xl" />
      <span className="truncate">{say(missing(mediaNamesOf(name)[0] ?? name.trim()))}</span>
    </span>
  );
}
