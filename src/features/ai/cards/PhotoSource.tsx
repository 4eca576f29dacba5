import { useState } from "react";
import CameraIcon from "~icons/material-symbols/photo-camera-outline-rounded";
import AlbumIcon from "~icons/material-symbols/photo-library-outline-rounded";
import { useAtom } from "../../../core/state/atom";
import { AppToast } from "../../../core/ui/AppToast";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { useObjectUrl } from "../../../core/ui/useObjectUrl";
import { useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { pickFile } from "../../../platform/pickFile";
import { ImageZoom } from "../../anki/domain/render/view/media/ImageZoom";
import { showPhotoTextSheet } from "../../editor/capture/showPhotoTextSheet";
import { cameraPage } from "../../editor/pages";
import { SourceTextBox } from "./SourceTextBox";
import { photoTextProvider } from "./sourceTexts";
import { texts } from "./texts";

/** The words of a page that the learner photographs. */
export function PhotoSource() {
  const say = useText();
  const navigator = useNavigator();
  const [text, setText] = useAtom(photoTextProvider);
  const [photo, setPhoto] = useState<File>();

  const read = async (taken: File | undefined) => {
    if (!taken) return;
    const found = await showPhotoTextSheet(navigator, taken);
    if (found === undefined) return;
    if (!found) return AppToast.warning(texts.noTextFound);
    setPhoto(taken);
    setText(found);
  };
  const takePhoto = async () => {
    const taken = await navigator.push(cameraPage, { offersPicture: false, offersText: true });
    if (taken?.action === "extractText") await read(taken.photo);
  };
  const pickPhoto = async () => read(await pickFile({ accept: "image/*" }));

  if (!text && !photo) {
    const tile =
      "flex size-28 flex-col items-center justify-center gap-2 rounded-2xl bg-brand-soft font-semibold text-brand text-sm transition active:scale-95";
    return (
      <div className="flex min-h-0 flex-1 flex-col items-center justify-center gap-5 rounded-[1.25rem] border-2 border-line border-dashed px-4 py-8">
        <div className="flex gap-4">
          <button type="button" className={tile} onClick={takePhoto}>
            <CameraIcon className="text-3xl" />
            {say(texts.takePhoto)}
          </button>
          <button type="button" className={tile} onClick={pickPhoto}>
            <AlbumIcon className="text-3xl" />
            {say(texts.fromAlbum)}
          </button>
        </div>
        <p className="text-center text-muted text-sm">{say(texts.photoHint)}</p>
      </div>
    );
  }
  return (
    <>
      <div className="flex items-center gap-2">
        {photo && <PhotoThumbnail photo={photo} />}
        <Button kind="secondary" className="flex-1" icon={<CameraIcon />} onClick={takePhoto}>
          {say(texts.retake)}
        </Button>
        <Button kind="secondary" className="flex-1" icon={<AlbumIcon />} onClick={pickPhoto}>
          {say(texts.album)}
        </Button>
      </div>
      <SourceTextBox value={text} onChange={setText} hint={say(texts.photoTextHint)} />
    </>
  );
}

function PhotoThumbnail({ photo }: { photo: File }) {
  const say = useText();
  const url = useObjectUrl(photo);
  const [isZoomed, setZoomed] = useState(false);
  return (
    <>
      <button type="button" aria-label={say(texts.enlarge)} onClick={() => setZoomed(true)}>
        <img src={url} alt="" className="size-14 rounded-xl border border-line object-cover" />
      </button>
      {isZoomed && url && <ImageZoom url={url} onClose={() => setZoomed(false)} />}
    </>
  );
}
