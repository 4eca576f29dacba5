import CameraIcon from "~icons/material-symbols/photo-camera-outline-rounded";
import GalleryIcon from "~icons/material-symbols/photo-library-outline-rounded";
import { findMediaTags, imageTag, withMediaTag } from "../../../core/text/mediaTags";
import type { OcclusionShape } from "../../../core/text/OcclusionShape";
import { parseImageOcclusionShapes } from "../../../core/text/parseImageOcclusionShapes";
import { writeOcclusionClozeText } from "../../../core/text/writeOcclusionClozeText";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { Card } from "../../../core/ui/widgets/Card";
import { EmptyState } from "../../../core/ui/widgets/EmptyState";
import { SegmentedSwitch } from "../../../core/ui/widgets/SegmentedSwitch";
import { pickFile } from "../../../platform/pickFile";
import { useMediaUrl } from "../../anki/domain/render/view/mediaUrls";
import { useMediaIntake } from "../capture/useMediaIntake";
import type { OcclusionEditorProps } from "../FieldEditorProps";
import { cameraPage, occlusionEditPage } from "../pages";
import { MaskedPictureView } from "./MaskedPictureView";
import { texts } from "./texts";

/** The picture of a card and the masks over it, as the card editor shows them. */
export function ImageOcclusionEditor({ value, onChange }: OcclusionEditorProps) {
  const say = useText();
  const navigator = useNavigator();
  const { addPicture } = useMediaIntake();
  const picture = findMediaTags(value.picture).find(({ kind }) => kind === "picture");
  const shapes = parseImageOcclusionShapes(value.masks);
  const hideAll = shapes.some((shape) => shape.hideAll);
  const url = useMediaUrl(picture?.content ?? "");

  const edit = async (
    name: string,
    {
      before,
      hideAll,
      fields,
    }: { before: readonly OcclusionShape[]; hideAll: boolean; fields: typeof value },
  ) => {
    let opened: readonly OcclusionShape[] | undefined;
    let latest = before;
    const finished = await navigator.push(occlusionEditPage, {
      picture: name,
      shapes: before,
      hideAll,
      onChange: (changed) => {
        opened ??= changed;
        latest = changed;
      },
    });
    if (latest === opened) return;
    // The back gesture takes nothing over. But it is easily made by a finger that draws near the edge.
    const isKept =
      finished ||
      (await navigator.confirm({
        title: texts.keepMasks,
        body: texts.keepMasksBody,
        confirm: texts.keep,
      }));
    if (isKept) onChange({ ...fields, masks: writeOcclusionClozeText(latest) });
  };

  const replacePicture = async (choose: () => Promise<File | undefined>) => {
    const file = await choose();
    const name = file && (await addPicture(file));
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
    const fields = {
      picture: picture
        ? withMediaTag(value.picture, picture, imageTag(name))
        : value.picture + imageTag(name),
      masks: "",
    };
    onChange(fields);
    await edit(name, { before: [], hideAll, fields });
  };
  const fromGallery = () => replacePicture(() => pickFile({ accept: "image/*" }));
  const fromCamera = () =>
    replacePicture(async () => (await navigator.push(cameraPage, { offersText: false }))?.file);

  const sources = (
    <div className="flex flex-wrap justify-center gap-2">
      <Button kind="secondary" icon={<GalleryIcon aria-hidden className="text-xl" />} onClick={fromGallery}>
        {say(texts.gallery)}
      </Button>
      <Button kind="secondary" icon={<CameraIcon aria-hidden className="text-xl" />} onClick={fromCamera}>
        {say(texts.takePhoto)}
      </Button>
    </div>
  );
  if (!picture) {
    return (
      <Card>
        <EmptyState
          icon={<GalleryIcon />}
          title={say(texts.uploadPicture)}
          body={say(texts.uploadHint)}
          action={sources}
        />
      </Card>
    );
  }

  const changeMode = (all: boolean) =>
    onChange({
      ...value,
      masks: writeOcclusionClozeText(shapes.map((shape) => ({ ...shape, hideAll: all }))),
    });
  const cardCount = Math.max(1, new Set(shapes.map(({ ordinal }) => ordinal)).size);
  return (
    <Card className="flex flex-col gap-4">
      <div className="flex flex-wrap items-center justify-between gap-x-3">
        <p className="font-semibold text-sm">{say(texts.masksCreated(shapes.length))}</p>
        <Button kind="quiet" className="-mr-3 px-3 text-brand" onClick={fromGallery}>
          {say(texts.changePicture)}
        </Button>
      </div>
      <button
        type="button"
        onClick={() => edit(picture.content, { before: shapes, hideAll, fields: value })}
        className="-mt-2 flex min-h-24 flex-col items-center justify-center gap-2 rounded-2xl bg-raised p-2 transition duration-150 active:scale-98"
      >
        {url && <MaskedPictureView url={url} shapes={shapes} className="max-h-65 rounded-lg" />}
        <span className="text-muted text-sm">{say(texts.tapToEdit)}</span>
      </button>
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
    </Card>
  );
}
