import { type ReactNode, useEffect } from "react";
import UploadIcon from "~icons/material-symbols/cloud-upload-outline-rounded";
import DeleteIcon from "~icons/material-symbols/delete-outline-rounded";
import DocumentIcon from "~icons/material-symbols/description-outline-rounded";
import ErrorIcon from "~icons/material-symbols/error-outline-rounded";
import FolderIcon from "~icons/material-symbols/folder-open-outline-rounded";
import RefreshIcon from "~icons/material-symbols/refresh-rounded";
import { useAtomValue, useSetAtom } from "../../../core/state/atom";
import { errorText } from "../../../core/text/errorText";
import type { Text } from "../../../core/text/Text";
import { AppToast } from "../../../core/ui/AppToast";
import { commonTexts } from "../../../core/ui/commonTexts";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { useRetryOnReturn } from "../../../core/ui/useRetryOnReturn";
import { useText } from "../../../core/ui/useText";
import { Button, Spinner } from "../../../core/ui/widgets/Button";
import { Card } from "../../../core/ui/widgets/Card";
import { Chip } from "../../../core/ui/widgets/Chip";
import { IconButton } from "../../../core/ui/widgets/IconButton";
import { ProgressBar } from "../../../core/ui/widgets/ProgressBar";
import { ChunkList, type ChunkListProps } from "./ChunkList";
import { documentProvider } from "./documentProvider";
import type { LearnerDocument } from "./LearnerDocument";
import { pickDocument } from "./pickDocument";
import { deleteCurrentDocument, readDocument } from "./readDocument";
import { texts } from "./texts";

interface DocumentSourceProps extends Omit<ChunkListProps, "document"> {
  /** Another source of text, shown above the chunks. */
  children: ReactNode;
}

/** Uploads a long document and shows its chunks. */
export function DocumentSource({ children, ...props }: DocumentSourceProps) {
  const document = useAtomValue(documentProvider);
  const read = useSetAtom(readDocument);
  const isClosed = document?.phase === "closed";
  useEffect(() => {
    if (isClosed) void read();
  }, [isClosed, read]);
  useRetryOnReturn(document?.phase === "silent", read);
  if (!document)
    return (
      <>
        <DocumentInvitation />
        {children}
      </>
    );
  return (
    <div className="flex flex-col gap-3">
      <DocumentHead document={document} />
      {children}
      {document.chunks.length > 0 && <ChunkList {...props} document={document} />}
    </div>
  );
}

const formats = ["PDF", "DOCX", "EPUB", "TXT", "MD", "≤20MB"];

function DocumentInvitation() {
  const say = useText();
  const pick = useSetAtom(pickDocument);
  const steps = [texts.stepSend, texts.stepRead, texts.stepMake];
  return (
    <>
      <div className="flex flex-col items-center gap-4 rounded-[1.25rem] border-2 border-line border-dashed px-4 py-8 text-center">
        <span className="flex size-14 items-center justify-center rounded-2xl bg-brand-soft text-3xl text-brand">
          <UploadIcon />
        </span>
        <p className="font-semibold text-base">{say(texts.pick)}</p>
        <p className="flex flex-wrap justify-center gap-1.5">
          {formats.map((format) => (
            <Chip key={format}>{format}</Chip>
          ))}
        </p>
        <Button icon={<FolderIcon className="text-lg" />} onClick={pick}>
          {say(texts.pickButton)}
        </Button>
      </div>
      <h2 className="mt-2 px-1 font-bold text-muted text-sm">{say(texts.steps)}</h2>
      <ol className="flex flex-col gap-2 px-1 text-sm">
        {steps.map((step, index) => (
          <li key={step.en} className="flex items-center gap-2.5">
            <span className="flex size-6 items-center justify-center rounded-full bg-brand-soft font-bold text-brand text-xs">
              {index + 1}
            </span>
            {say(step)}
          </li>
        ))}
      </ol>
      <p className="px-1 text-muted text-xs">{say(texts.kept)}</p>
    </>
  );
}

function statusOf({ phase, uploadProgress, chunks, error }: LearnerDocument): Text {
  const statusTexts: Record<LearnerDocument["phase"], Text> = {
    closed: texts.reading(0),
    sending: texts.sending(Math.floor(uploadProgress * 100)),
    reading: texts.reading(chunks.length),
    silent: texts.silent,
    ready: texts.ready(chunks.length),
    failed: error ?? texts.unreadable,
  };
  return statusTexts[phase];
}

function DocumentHead({ document }: { document: LearnerDocument }) {
  const say = useText();
  const navigator = useNavigator();
  const pick = useSetAtom(pickDocument);
  const read = useSetAtom(readDocument);
  const deleteDocument = useSetAtom(deleteCurrentDocument);
  const { name, phase, uploadProgress } = document;
  const isBusy = phase === "closed" || phase === "sending" || phase === "reading";
  const hasFailed = phase === "failed";
  const remove = async () => {
    const question = {
      title: texts.remove,
      body: texts.removeBody,
      confirm: commonTexts.delete,
      danger: true,
    };
    if (!(await navigator.confirm(question))) return;
    try {
      await deleteDocument();
      AppToast.showSuccess(texts.removed);
    } catch (error) {
      AppToast.error(errorText(error));
    }
  };
  return (
    <Card className="flex flex-col gap-3 p-3!">
      <div className="flex items-center gap-3">
        <span
          className={`flex size-11 shrink-0 items-center justify-center rounded-xl text-2xl ${hasFailed ? "bg-danger-soft text-danger" : "bg-brand-soft text-brand"}`}
        >
          {isBusy ? <Spinner /> : hasFailed ? <ErrorIcon /> : <DocumentIcon />}
        </span>
        <div className="min-w-0 flex-1">
          <p className="wrap-anywhere line-clamp-2 font-semibold text-sm">{name}</p>
          <p
            role={hasFailed ? "alert" : "status"}
            className={`mt-0.5 text-xs ${hasFailed ? "text-danger" : "text-muted"}`}
          >
            {say(statusOf(document))}
          </p>
        </div>
        <IconButton
          icon={<FolderIcon />}
          label={say(texts.reselect)}
          className="text-muted text-xl"
          onClick={pick}
        />
        <IconButton
          icon={<DeleteIcon />}
          label={say(texts.remove)}
          className="-ml-2 text-muted text-xl"
          onClick={remove}
        />
      </div>
      {phase === "sending" && <ProgressBar label={say(statusOf(document))} value={uploadProgress} />}
      {phase === "silent" && (
        <Button kind="secondary" wide icon={<RefreshIcon />} onClick={read}>
          {say(texts.refresh)}
        </Button>
      )}
      {hasFailed && (
        <Button kind="secondary" wide icon={<FolderIcon />} onClick={pick}>
          {say(texts.reselect)}
        </Button>
      )}
    </Card>
  );
}
