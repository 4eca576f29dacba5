import { useState } from "react";
import CameraIcon from "~icons/material-symbols/add-photo-alternate-outline-rounded";
import { feedbackTypes } from "../../../core/net/contract/support";
import { useAtom, useAtomValue, useSetAtom } from "../../../core/state/atom";
import { AppToast } from "../../../core/ui/AppToast";
import { useSending } from "../../../core/ui/useSending";
import { useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { Checkbox } from "../../../core/ui/widgets/Checkbox";
import { ChipRow, ChoiceChip } from "../../../core/ui/widgets/Chip";
import { TextField } from "../../../core/ui/widgets/TextField";
import { feedbackApiProvider } from "../FeedbackApi";
import { HasWrittenNotifier } from "../HasWrittenNotifier";
import { type FeedbackDraft, feedbackDraftProvider } from "./feedbackDraft";
import { feedbackTypeLabels } from "./feedbackLabels";
import { PictureThumbnail } from "./PictureThumbnail";
import { pickPicture } from "./pickPicture";
import { texts } from "./texts";
import { typedSince } from "./typedSince";

const maxImages = 4;
const maxTextLength = 500;

/** The form for a new ticket. */
export function FeedbackForm({ onSubmitted }: { onSubmitted: () => void }) {
  const say = useText();
  const api = useAtomValue(feedbackApiProvider);
  const [draft, setDraft] = useAtom(feedbackDraftProvider);
  const setHasWritten = useSetAtom(HasWrittenNotifier);
  const { isBusy, send } = useSending();
  const [isMissing, setMissing] = useState(false);
  const change = (part: Partial<FeedbackDraft>) => setDraft((before) => ({ ...before, ...part }));

  const submit = async () => {
    const content = draft.content.trim();
    setMissing(!content);
    if (!content) {
      AppToast.info(texts.descriptionMissing);
      return;
    }
    const ticket = async () => {
      const images = await api.uploadImages(draft.images);
      await api.submit({ ...draft, content, contact: draft.contact.trim(), images });
    };
    if (!(await send(ticket, { done: texts.submitted, failed: texts.notSubmitted }))) return;
    setHasWritten(true);
    setDraft((now) => ({
      ...now,
      content: typedSince(draft.content, now.content),
      images: now.images.filter((file) => !draft.images.includes(file)),
    }));
    onSubmitted();
  };

  const addImage = async () => {
    const { length: count } = draft.images;
    const file = await pickPicture({ count, max: maxImages, tooMany: texts.tooManyImages });
    if (file) setDraft((before) => ({ ...before, images: [...before.images, file] }));
  };

  const heading = "mb-2 px-1 font-bold text-muted text-sm";
  return (
    <div className="flex flex-col gap-5">
      <section>
        <h2 className={heading}>
          {say(texts.category)} <span className="text-danger">*</span>
        </h2>
        <ChipRow>
          {feedbackTypes.map((type) => (
            <ChoiceChip
              key={type}
              icon={feedbackTypeLabels[type].icon}
              selected={type === draft.type}
              onTap={() => change({ type })}
            >
              {say(feedbackTypeLabels[type].label)}
            </ChoiceChip>
          ))}
        </ChipRow>
      </section>
      <div>
        <TextField
          multiline
          rows={5}
          label={
            <>
              {say(texts.description)} <span className="text-danger">*</span>
            </>
          }
          placeholder={say(texts.descriptionHint)}
          value={draft.content}
          onChange={(content) => {
            setMissing(false);
            change({ content });
          }}
          maxLength={maxTextLength}
          error={isMissing && say(texts.descriptionMissing)}
        />
        <p className="mt-1 px-1 text-right text-muted text-xs tabular-nums">
          {draft.content.length} / {maxTextLength}
        </p>
      </div>
      <section>
        <h2 className={heading}>{say(texts.screenshots(draft.images.length, maxImages))}</h2>
        <div className="flex flex-wrap gap-3">
          {draft.images.map((file, index) => (
            <PictureThumbnail
              key={`${file.name} ${index}`}
              file={file}
              size={72}
              onRemove={() => change({ images: draft.images.filter((each) => each !== file) })}
            />
          ))}
          {draft.images.length < maxImages && (
            <button
              type="button"
              onClick={addImage}
              className="flex size-[72px] flex-col items-center justify-center gap-0.5 rounded-xl border border-line border-dashed bg-surface text-muted transition duration-150 active:scale-95"
            >
              <CameraIcon className="text-2xl" />
              <span className="px-0.5 text-center text-xs leading-tight">{say(texts.addImage)}</span>
            </button>
          )}
        </div>
      </section>
      <TextField
        label={say(texts.contact)}
        placeholder={say(texts.contactHint)}
        value={draft.contact}
        onChange={(contact) => change({ contact })}
        maxLength={200}
      />
      <Checkbox
        checked={draft.attachDeviceInfo}
        onChange={(attachDeviceInfo) => change({ attachDeviceInfo })}
      >
        <span className="text-muted text-sm">{say(texts.attachDeviceInfo)}</span>
      </Checkbox>
      <Button wide busy={isBusy} onClick={submit}>
        {say(texts.submit)}
      </Button>
    </div>
  );
}
