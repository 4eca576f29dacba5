import { useCallback, useEffect, useRef, useState } from "react";
import { AppLogger } from "../../../core/AppLogger";
import { databaseErrorKind } from "../../../core/db/engine/DatabaseError";
import { useAtomValue } from "../../../core/state/atom";
import { service } from "../../../core/state/service";
import { commonTexts } from "../../../core/ui/commonTexts";
import type { Navigator } from "../../../core/ui/navigator/Navigator";
import { useObjectUrl } from "../../../core/ui/useObjectUrl";
import { useText } from "../../../core/ui/useText";
import { Button, Spinner } from "../../../core/ui/widgets/Button";
import { ProgressBar } from "../../../core/ui/widgets/ProgressBar";
import { Sheet } from "../../../core/ui/widgets/Sheet";
import { deviceOcrService, ocrDownloadSize } from "../../../platform/ocr/OcrService";
import { texts } from "./texts";

const ocrServiceProvider = service("ocrServiceProvider", () => deviceOcrService());

/** Recognizes the text in a photo. Returns "" if there is none, and `undefined` if the learner cancels. */
export function showPhotoTextSheet(navigator: Navigator, photo: File): Promise<string | undefined> {
  return navigator.showSheet<string>((close) => <PhotoTextSheet photo={photo} onRead={close} />);
}

type Step = "looking" | "offered" | "fetching" | "reading" | "fetchFailed" | "full" | "readFailed";

function PhotoTextSheet({ photo, onRead }: { photo: File; onRead: (text: string) => void }) {
  const say = useText();
  const ocr = useAtomValue(ocrServiceProvider);
  const url = useObjectUrl(photo);
  const [step, setStep] = useState<Step>("looking");
  const [progress, setProgress] = useState(0);

  const read = useCallback(async () => {
    setStep("reading");
    try {
      onRead((await ocr.recognize(photo)).trim());
    } catch (error) {
      AppLogger.error("[FieldEditorItem] OCR 识别失败: ", error);
      setStep("readFailed");
    }
  }, [ocr, photo, onRead]);

  useEffect(() => {
    ocr.isReady().then(
      (isReady) => (isReady ? read() : setStep("offered")),
      () => setStep("offered"),
    );
  }, [ocr, read]);

  const download = useRef<AbortController>(undefined);
  useEffect(() => () => download.current?.abort(), []);
  const fetchFiles = async () => {
    // A new one each time: the page may only have been covered, for example by today's cards.
    download.current = new AbortController();
    const { signal } = download.current;
    setStep("fetching");
    try {
      await ocr.prepare(setProgress, signal);
    } catch (error) {
      if (signal.aborted) return;
      AppLogger.warning("[Ocr] Could not download the files for text recognition", error);
      setStep(databaseErrorKind(error) === "full" ? "full" : "fetchFailed");
      return;
    }
    await read();
  };

  const isWaiting = step === "offered" || step === "fetchFailed" || step === "full";
  return (
    <Sheet
      title={say(texts.textFromPhoto)}
      footer={
        isWaiting ? (
          <Button wide onClick={fetchFiles}>
            {say(step === "offered" ? texts.fetchReader : commonTexts.retry)}
          </Button>
        ) : (
          step === "readFailed" && (
            <Button wide onClick={read}>
              {say(commonTexts.retry)}
            </Button>
          )
        )
      }
    >
      <img src={url} alt="" className="mx-auto max-h-[38dvh] max-w-full rounded-xl" />
      <div className="mt-4 flex min-h-12 flex-col justify-center px-1 text-center text-sm">
        {step === "offered" && <p>{say(texts.readerSize(ocrDownloadSize))}</p>}
        {step === "fetching" && (
          <>
            <p className="mb-2">
              {say(texts.fetchingReader(Math.round(progress * ocrDownloadSize), ocrDownloadSize))}
            </p>
            <ProgressBar label={say(texts.fetchReader)} value={progress} />
          </>
        )}
        {step === "reading" && (
          <p role="status" className="flex items-center justify-center gap-2">
            <Spinner />
            {say(texts.reading)}
          </p>
        )}
        {(step === "fetchFailed" || step === "full") && (
          <p role="alert" className="text-danger">
            {say(step === "full" ? texts.readerTooLarge : texts.fetchFailed)}
          </p>
        )}
        {step === "readFailed" && (
          <p role="alert" className="text-danger">
            {say(texts.readFailed)}
          </p>
        )}
      </div>
    </Sheet>
  );
}
