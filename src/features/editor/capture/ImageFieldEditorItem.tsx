import AddPhotoIcon from "~icons/material-symbols/add-a-photo-outline-rounded";
import AddIcon from "~icons/material-symbols/add-rounded";
import { pictureMarkup } from "../../../core/text/fieldMarkup";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { Chip } from "../../../core/ui/widgets/Chip";
import { type FieldPiece, splitFieldText } from "../../render/splitFieldText";
import { InlineImagePreview } from "../../render/view/media/InlineImagePreview";
import type { FieldEditorProps } from "../FieldEditorProps";
import { cameraPage } from "../pages";
import { withoutPieces, withReplaced } from "./fieldMedia";
import { OtherContent } from "./OtherContent";
import { texts } from "./texts";

const isPicture = (piece: FieldPiece) => piece.kind === "picture";

/** Edits a field with pictures. */
export function ImageFieldEditorItem({ value, onChange, field, label }: FieldEditorProps) {
  const say = useText();
  const navigator = useNavigator();
  const { singleMediaOnly: isSingle, placeholder } = field.formatConfig;
  const pieces = splitFieldText(value);
  const pictures = pieces.filter((piece) => piece.kind === "picture");
  const [first] = pictures;

  const pickOrCapture = async (oldPicture?: FieldPiece) => {
    const mayReplace =
      !isSingle ||
      oldPicture ||
      !first ||
      (await navigator.confirm({
        title: texts.replaceImage,
        body: texts.replaceImageBody,
        confirm: texts.replaceImage,
      }));
    if (!mayReplace) return;
    const captured = await navigator.push(cameraPage, {});
    if (captured?.action !== "insertImage") return;
    const markup = pictureMarkup(captured.name);
    if (oldPicture) onChange(withReplaced(pieces, oldPicture, markup));
    else onChange((isSingle ? withoutPieces(pieces, isPicture) : value) + markup);
  };
  const remove = (picture: FieldPiece) => onChange(withoutPieces(pieces, (piece) => piece === picture));

  return (
    <fieldset aria-label={label} className="flex flex-col gap-2">
      <div className="flex min-h-8 items-center justify-end gap-2">
        {!isSingle && first && (
          <Button kind="quiet" className="px-3 text-brand" onClick={() => pickOrCapture()}>
            {say(texts.addMore)}
          </Button>
        )}
        <Chip>{say(isSingle ? texts.singleImage : texts.multiImage(pictures.length))}</Chip>
      </div>
      {!first ? (
        <button
          type="button"
          onClick={() => pickOrCapture()}
          className="flex flex-col items-center gap-1 rounded-2xl border border-line border-dashed bg-raised/50 px-4 py-6 text-center transition duration-150 active:scale-98"
        >
          <span className="mb-1 flex size-12 items-center justify-center rounded-full bg-brand-soft text-2xl text-brand">
            <AddPhotoIcon />
          </span>
          <span className="font-semibold text-sm">{placeholder || say(texts.tapForPicture)}</span>
          <span className="text-muted text-sm">{say(texts.pictureFormats)}</span>
        </button>
      ) : isSingle ? (
        <>
          <InlineImagePreview
            src={first.src}
            onRemove={() => remove(first)}
            fit="contain"
            className="aspect-video max-h-55 w-full"
          />
          <Button kind="secondary" onClick={() => pickOrCapture(first)}>
            {say(texts.changeImage)}
          </Button>
        </>
      ) : (
        <div className="@container">
          <div className="grid @min-[380px]:grid-cols-4 grid-cols-3 gap-2">
            {pictures.map((picture, index) => (
              <InlineImagePreview
                key={`${index} ${picture.src}`}
                src={picture.src}
                onRemove={() => remove(picture)}
                className="aspect-square"
              />
            ))}
            <button
              type="button"
              onClick={() => pickOrCapture()}
              className="flex aspect-square flex-col items-center justify-center gap-1 rounded-xl border border-line border-dashed text-muted text-sm"
            >
              <AddIcon className="text-xl" />
              {say(texts.add)}
            </button>
          </div>
        </div>
      )}
      <OtherContent html={withoutPieces(pieces, isPicture)} />
    </fieldset>
  );
}
