import { useRef } from "react";
import CameraIcon from "~icons/material-symbols/photo-camera-outline-rounded";
import GalleryIcon from "~icons/material-symbols/photo-library-outline-rounded";
import { pictureMarkup } from "../../../core/text/fieldMarkup";
import type { OcclusionShape } from "../../../core/text/OcclusionShape";
import { parseImageOcclusionShapes } from "../../../core/text/parseImageOcclusionShapes";
import { writeOcclusionClozeText } from "../../../core/text/writeOcclusionClozeText";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { EmptyState } from "../../../core/ui/widgets/EmptyState";
import { SegmentedSwitch } from "../../../core/ui/widgets/SegmentedSwitch";
import { pickFile } from "../../../platform/pickFile";
import { splitFieldText } from "../../render/splitFieldText";
import { PictureSource } from "../../render/view/media/PictureSource";
import { withReplaced } from "../capture/fieldMedia";
import { useMediaIntake } from "../capture/useMediaIntake";
import type { OcclusionEditorProps } from "../FieldEditorProps";
import { cameraPage, occlusionEditPage } from "../pages";
import { MaskedPictureView } from "./MaskedPictureView";
import { texts } from "./texts";

/** Shows a picture with its masks in the card editor. */
export function ImageOcclusionEditor({ value, onChange, takenNumbers }: OcclusionEditorProps) {
  const say = useText();
  const navigator = useNavigator();
  const { addPicture } = useMediaIntake();
  const pieces = splitFieldText(value.picture);
  const picture = pieces.find((piece) => piece.kind === "picture");
  const shapes = parseImageOcclusionShapes(value.masks);
  const highestStored = Math.max(0, ...takenNumbers);
  const takenOrdinals = useRef(Math.max(highestStored, ...shapes.map(({ ordinal }) => ordinal)));
  if (!picture) takenOrdinals.current = highestStored;
  const hideAll = shapes.some((shape) => shape.hideAll);

  const edit = async (
    name: string,
    {
      before,
      hideAll,
      fields,
    }: { before: readonly OcclusionShape[]; hideAll: boolean; fields: typeof value },
  ) => {
    let openedShapes: readonly OcclusionShape[] | undefined;
    let latestShapes = before;
    const result = await navigator.push(occlusionEditPage, {
      picture: name,
      shapes: before,
      hideAll,
      takenOrdinals: takenOrdinals.current,
      onChange: (changed) => {
        latestShapes = changed;
        if (!openedShapes) openedShapes = changed;
        // Saves each mask to the form at once, because the phone may close the app at any time.
        else
          onChange(
            changed === openedShapes ? fields : { ...fields, masks: writeOcclusionClozeText(changed) },
          );
      },
    });
    if (latestShapes === openedShapes) return;
    // Drawing near the edge can trigger the back gesture. Masks are only dropped after a confirmation.
    const isDiscarded =
      !result &&
      (await navigator.confirm({
        title: texts.throwMasksAway,
        body: texts.leftWithoutDone,
        confirm: texts.discard,
        danger: true,
      }));
    if (isDiscarded) onChange(fields);
  };

  const replacePicture = async (name?: string) => {
    if (!name) return;
    const isSure =
      shapes.length === 0 ||
      (await navigator.confirm({
        title: texts.changePicture,
        body: texts.masksGoToo(shapes.length),
        confirm: texts.changePicture,
        danger: true,
      }));
    if (!isSure) return;
    // Keeps the field's other content, such as a title above the picture.
    const markup = pictureMarkup(name);
    const fields = {
      picture: picture ? withReplaced(pieces, picture, markup) : value.picture + markup,
      masks: "",
    };
    onChange(fields);
    await edit(name, { before: [], hideAll, fields });
  };
  const fromGallery = async () => {
    const file = await pickFile({ accept: "image/*" });
    if (file) await replacePicture(await addPicture(file));
  };
  const fromCamera = async () => {
    const captured = await navigator.push(cameraPage, {});
    if (captured?.action === "insertImage") await replacePicture(captured.name);
  };

  const sources = (
    <div className="flex flex-wrap justify-center gap-2">
      <Button kind="secondary" icon={<GalleryIcon className="text-xl" />} onClick={fromGallery}>
        {say(texts.gallery)}
      </Button>
      <Button kind="secondary" icon={<CameraIcon className="text-xl" />} onClick={fromCamera}>
        {say(texts.takePhoto)}
      </Button>
    </div>
  );
  if (!picture) {
    return (
      // Cancels the padding of `EmptyState`: the card around it has its own.
      <div className="-mx-4 -my-5">
        <EmptyState
          icon={<GalleryIcon />}
          title={say(texts.uploadPicture)}
          body={say(texts.uploadHint)}
          action={sources}
        />
      </div>
    );
  }

  const changeMode = (all: boolean) =>
    onChange({
      ...value,
      masks: writeOcclusionClozeText(shapes.map((shape) => ({ ...shape, hideAll: all }))),
    });
  const cardCount = Math.max(1, new Set(shapes.map(({ ordinal }) => ordinal)).size);
  return (
    <div className="flex flex-col gap-4">
      <div className="flex items-center gap-x-3">
        <p className="min-w-0 flex-1 font-semibold text-sm">{say(texts.masksCreated(shapes.length))}</p>
        <Button kind="quiet" className="-mr-2 shrink-0 px-2 text-brand" onClick={fromGallery}>
          {say(texts.changePicture)}
        </Button>
      </div>
      <PictureSource src={picture.src}>
        {(url) => (
          <button
            type="button"
            onClick={() => edit(picture.src, { before: shapes, hideAll, fields: value })}
            className="-mt-2 flex min-h-24 flex-col items-center justify-center gap-2 rounded-2xl bg-raised p-2 transition duration-150 active:scale-98"
          >
            <MaskedPictureView url={url} shapes={shapes} className="max-h-65 rounded-lg" />
            <span className="text-muted text-sm">{say(texts.tapToEdit)}</span>
          </button>
        )}
      </PictureSource>
      {shapes.length > 0 && (
        <div>
          <p className="mb-2 font-bold text-muted text-sm">{say(texts.cardMode)}</p>
          <SegmentedSwitch
            label={say(texts.cardMode)}
            value={hideAll ? 1 : 0}
            onChange={(mode) => changeMode(mode === 1)}
            options={[
              { value: 0, label: say(texts.hideOne) },
              { value: 1, label: say(texts.hideAll) },
            ]}
          />
          <p className="mt-2 px-1 text-muted text-sm">
            {say(hideAll ? texts.hideAllHelp : texts.hideOneHelp)} {say(texts.cardsExpected(cardCount))}
          </p>
        </div>
      )}
    </div>
  );
}
