import { type ReactNode, useState } from "react";
import CheckIcon from "~icons/material-symbols/check-rounded";
import ScanIcon from "~icons/material-symbols/document-scanner-outline-rounded";
import RetakeIcon from "~icons/material-symbols/refresh-rounded";
import { classes } from "../../../core/ui/classes";
import { useClosePage } from "../../../core/ui/navigator/useClosePage";
import { useObjectUrl } from "../../../core/ui/useObjectUrl";
import { useText } from "../../../core/ui/useText";
import { Spinner } from "../../../core/ui/widgets/Button";
import { pickFile } from "../../../platform/pickFile";
import type { CameraCaptureResult } from "../pages";
import { texts } from "./texts";
import { useMediaIntake } from "./useMediaIntake";
import { Viewfinder } from "./Viewfinder";

interface CustomCameraScreenProps {
  offersPicture?: boolean;
  offersText?: boolean;
}

/** Takes or picks a photo, and lets the learner confirm it. */
export function CustomCameraScreen({ offersPicture = true, offersText }: CustomCameraScreenProps) {
  const say = useText();
  const close = useClosePage<CameraCaptureResult>();
  const { addPicture } = useMediaIntake();
  const [captured, setCaptured] = useState<File>();
  const [isBusy, setBusy] = useState(false);
  const insert = async (photo: File) => {
    setBusy(true);
    const name = await addPicture(photo);
    setBusy(false);
    // After an error, which the learner has seen, the photo stays for a retry: the disk may be full.
    if (name) close({ action: "insertImage", name });
  };
  const pickFromAlbum = async () => {
    const file = await pickFile({ accept: "image/*" });
    if (file) setCaptured(file);
  };
  return (
    <div className="flex h-full flex-col bg-black pt-[env(safe-area-inset-top)] pb-[max(1.25rem,env(safe-area-inset-bottom))] text-white">
      {captured ? (
        <CapturedPhoto file={captured}>
          <PhotoAction
            icon={<RetakeIcon />}
            label={say(texts.retake)}
            onClick={() => setCaptured(undefined)}
          />
          {offersText && (
            <PhotoAction
              icon={<ScanIcon />}
              label={say(texts.extractText)}
              onClick={() => close({ action: "extractText", photo: captured })}
            />
          )}
          {offersPicture && (
            <PhotoAction
              icon={isBusy ? <Spinner /> : <CheckIcon />}
              label={say(texts.usePhoto)}
              isMain
              disabled={isBusy}
              onClick={() => insert(captured)}
            />
          )}
        </CapturedPhoto>
      ) : (
        <Viewfinder onCaptured={setCaptured} onAlbum={pickFromAlbum} onClose={() => close()} />
      )}
    </div>
  );
}

function CapturedPhoto({ file, children }: { file: File; children: ReactNode }) {
  const url = useObjectUrl(file);
  return (
    <>
      <div className="flex min-h-0 flex-1 items-center justify-center">
        <img src={url} alt="" className="max-h-full max-w-full" />
      </div>
      <div className="flex items-start justify-around px-4 pt-4">{children}</div>
    </>
  );
}

interface PhotoActionProps {
  icon: ReactNode;
  label: string;
  isMain?: boolean;
  disabled?: boolean;
  onClick: () => void;
}

function PhotoAction({ icon, label, isMain, disabled, onClick }: PhotoActionProps) {
  return (
    <button
      type="button"
      disabled={disabled}
      onClick={onClick}
      className="flex min-w-20 flex-col items-center gap-1.5 font-semibold text-sm transition active:scale-95"
    >
      <span
        className={classes(
          "flex size-14 items-center justify-center rounded-full text-2xl",
          isMain ? "bg-brand text-on-brand" : "border border-white/30 bg-white/10",
        )}
      >
        {icon}
      </span>
      {label}
    </button>
  );
}
