import { parseImageOcclusionShapes } from "../../../core/text/parseImageOcclusionShapes";
import { useText } from "../../../core/ui/useText";
import { Chip } from "../../../core/ui/widgets/Chip";
import { PictureSource } from "../../render/view/media/PictureSource";
import { MaskedPictureView } from "./MaskedPictureView";
import { texts } from "./texts";

interface OcclusionPreviewCardProps {
  /** The picture's source, as in its field. */
  picture: string;
  masks: string;
}

/** Shows the picture and masks of a stored note, read-only. */
export function OcclusionPreviewCard({ picture, masks }: OcclusionPreviewCardProps) {
  const say = useText();
  const shapes = parseImageOcclusionShapes(masks);
  return (
    <div className="flex flex-col gap-2">
      <div className="flex flex-wrap gap-2">
        <Chip>{say(shapes.some(({ hideAll }) => hideAll) ? texts.hideAll : texts.hideOne)}</Chip>
        <Chip>{say(texts.maskCount(shapes.length))}</Chip>
      </div>
      {picture ? (
        <PictureSource src={picture}>
          {(url) => (
            <span className="flex justify-center rounded-xl bg-raised p-2">
              <MaskedPictureView url={url} shapes={shapes} className="max-h-60 rounded-lg" />
            </span>
          )}
        </PictureSource>
      ) : (
        <p className="py-6 text-center text-muted">{say(texts.noPicture)}</p>
      )}
    </div>
  );
}
