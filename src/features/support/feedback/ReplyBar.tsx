import AddImageIcon from "~icons/material-symbols/add-photo-alternate-outline-rounded";
import SendIcon from "~icons/material-symbols/send-rounded";
import { atom, useAtom, useStore } from "../../../core/state/atom";
import { atomFamily } from "../../../core/state/atomFamily";
import { storedJson } from "../../../core/state/storedJson";
import { AppToast } from "../../../core/ui/AppToast";
import { sendOnEnter } from "../../../core/ui/sendOnEnter";
import { useSending } from "../../../core/ui/useSending";
import { useText } from "../../../core/ui/useText";
import { Spinner } from "../../../core/ui/widgets/Button";
import { IconButton } from "../../../core/ui/widgets/IconButton";
import { PictureThumbnail } from "./PictureThumbnail";
import { pickPicture } from "./pickPicture";
import { texts } from "./texts";
import { typedSince } from "./typedSince";

const maxImages = 3;

/** Drafts by ticket. The text survives closing the app, the pictures only closing the page. */
const typedReply = atomFamily((ticketId: number) => storedJson<string>(`feedback_reply_${ticketId}`));
const pickedPictures = atomFamily((_ticketId: number) => atom<readonly File[]>([]));

interface ReplyBarProps {
  ticketId: number;
  uploadImages: (files: readonly File[]) => Promise<readonly string[]>;
  onSend: (reply: { content: string; images: readonly string[] }) => Promise<void>;
  onSent: () => void;
}

/** The field for a reply. Text and pictures stay until the server has received them. */
export function ReplyBar({ ticketId, uploadImages, onSend, onSent }: ReplyBarProps) {
  const say = useText();
  const container = useStore();
  const [text = "", setText] = useAtom(typedReply(ticketId));
  const [files, setFiles] = useAtom(pickedPictures(ticketId));
  const { isBusy, send } = useSending();

  const sendReply = async () => {
    const content = text.trim();
    if (isBusy) return;
    if (!content && files.length === 0) {
      AppToast.info(texts.replyMissing);
      return;
    }
    const reply = async () => {
      await onSend({ content, images: await uploadImages(files) });
    };
    if (!(await send(reply, { done: texts.sent, failed: texts.notSent }))) return;
    setText(typedSince(text, container.get(typedReply(ticketId)) ?? "") || undefined);
    setFiles([]);
    onSent();
  };

  const addScreenshot = async () => {
    const file = await pickPicture({
      count: files.length,
      max: maxImages,
      tooMany: texts.tooManyScreenshots,
    });
    if (file) setFiles((before) => [...before, file]);
  };

  return (
    <>
      {files.length > 0 && (
        <div className="mb-3 flex gap-3">
          {files.map((file, index) => (
            <PictureThumbnail
              key={`${file.name} ${index}`}
              file={file}
              size={48}
              onRemove={() => setFiles(files.filter((each) => each !== file))}
            />
          ))}
        </div>
      )}
      <div className="flex items-end gap-1 rounded-3xl border border-line/70 bg-surface p-1">
        <IconButton
          icon={<AddImageIcon />}
          label={say(texts.addScreenshot)}
          disabled={isBusy}
          onClick={addScreenshot}
          className="text-muted"
        />
        <textarea
          rows={1}
          aria-label={say(texts.replyHint)}
          placeholder={say(texts.replyHint)}
          value={text}
          maxLength={2000}
          enterKeyHint="send"
          onChange={(event) => setText(event.target.value || undefined)}
          onKeyDown={sendOnEnter(sendReply)}
          className="field-sizing-content max-h-24 min-h-11 min-w-0 flex-1 resize-none bg-transparent py-2.5 text-base outline-none placeholder:text-muted/60"
        />
        <IconButton
          icon={isBusy ? <Spinner /> : <SendIcon />}
          label={say(texts.send)}
          disabled={isBusy}
          onClick={sendReply}
          className="text-brand"
        />
      </div>
    </>
  );
}
