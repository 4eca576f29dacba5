import { useState } from "react";
import CopyIcon from "~icons/material-symbols/content-copy-outline-rounded";
import CameraIcon from "~icons/material-symbols/photo-camera-outline-rounded";
import AlbumIcon from "~icons/material-symbols/photo-library-outline-rounded";
import { useAtom } from "../../../core/state/atom";
import { AppToast } from "../../../core/ui/AppToast";
import { copyText } from "../../../core/ui/copyText";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { useObjectUrl } from "../../../core/ui/useObjectUrl";
import { useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { pickFile } from "../../../platform/pickFile";
import { showPhotoTextSheet } from "../../editor/capture/showPhotoTextSheet";
import { cameraPage } from "../../editor/pages";
import { ImageZoom } from "../../render/view/media/ImageZoom";
import { SourceTextBox, sourceToolLook } from "./SourceTextBox";
import { photoTextProvider } from "./sourceTexts";
import { texts } from "./texts";

/** Makes cards from the text in a photo. */
export function PhotoSource() {
  const say = useText();
  const navigator = useNavigator();
  const [text, setText] = useAtom(photoTextProvider);
  const [photo, setPhoto] = useState<File>();
  const [isPhotoShown, setPhotoShown] = useState(false);

  const extractText = async (newPhoto: File | undefined) => {
    if (!newPhoto) return;
    const recognizedText = await showPhotoTextSheet(navigator, newPhoto);
    if (recognizedText === undefined) return;
    if (!recognizedText) return AppToast.warning(texts.noTextFound);
    setPhoto(newPhoto);
    setText(recognizedText);
    AppToast.showSuccess(texts.textFound);
  };
  const takePhoto = async () => {
    const result = await navigator.push(cameraPage, { offersPicture: false, offersText: true });
    if (result?.action === "extractText") await extractText(result.photo);
  };
  const pickPhoto = async () => extractText(await pickFile({ accept: "image/*" }));

  if (!text && !photo) {
    const tile =
      "flex aspect-square max-w-28 min-w-0 flex-1 flex-col items-center justify-center gap-2 rounded-2xl font-semibold text-sm transition active:scale-95";
    return (
      <div className="flex min-h-0 flex-1 flex-col items-center justify-center gap-5 rounded-[1.25rem] border-2 border-line border-dashed px-4 py-8">
        <div className="flex w-full justify-center gap-4">
          <button type="button" className={`${tile} bg-brand text-on-brand shadow-md`} onClick={takePhoto}>
            <CameraIcon className="text-3xl" />
            {say(texts.takePhoto)}
          </button>
          <button type="button" className={`${tile} bg-brand-soft text-brand`} onClick={pickPhoto}>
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
        {photo && (
          <PhotoThumbnail photo={photo} isShown={isPhotoShown} onTap={() => setPhotoShown(!isPhotoShown)} />
        )}
        <Button kind="secondary" className="flex-1 px-2" icon={<CameraIcon />} onClick={takePhoto}>
          {say(texts.retake)}
        </Button>
        <Button kind="secondary" className="flex-1 px-2" icon={<AlbumIcon />} onClick={pickPhoto}>
          {say(texts.album)}
        </Button>
      </div>
      {photo && isPhotoShown && <PhotoBeside photo={photo} />}
      <SourceTextBox value={text} onChange={setText} hint={say(texts.photoTextHint)}>
        {text && (
          <button type="button" className={sourceToolLook} onClick={() => copyText(text, texts.copied)}>
            <CopyIcon className="text-lg" />
            {say(texts.copyAll)}
          </button>
        )}
      </SourceTextBox>
    </>
  );
}

interface PhotoThumbnailProps {
  photo: File;
  isShown: boolean;
  onTap: () => void;
}

function PhotoThumbnail({ photo, isShown, onTap }: PhotoThumbnailProps) {
  const say = useText();
  return (
    <button
      type="button"
      aria-label={say(texts.beside)}
      aria-pressed={isShown}
      onClick={onTap}
      className="shrink-0"
    >
      <img
        src={useObjectUrl(photo)}
        alt=""
        className={`size-14 rounded-xl border-2 object-cover ${isShown ? "border-brand" : "border-line"}`}
      />
    </button>
  );
}

/** Shows the photo as wide as the text, to compare them line by line. A tap enlarges it. */
function PhotoBeside({ photo }: { photo: File }) {
  const say = useText();
  const url = useObjectUrl(photo);
  const [isZoomed, setZoomed] = useState(false);
  return (
    <>
      <div className="h-[30dvh] shrink-0 overflow-y-auto overscroll-contain rounded-2xl border border-line beside-keyboard:hidden">
        <button
          type="button"
          aria-label={say(texts.enlarge)}
          onClick={() => setZoomed(true)}
          className="block w-full"
        >
          <img src={url} alt="" className="w-full" />
        </button>
      </div>
      {isZoomed && url && <ImageZoom url={url} onClose={() => setZoomed(false)} />}
    </>
  );
}
