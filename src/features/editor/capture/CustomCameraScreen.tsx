import { type ComponentProps, type ReactNode, useEffect, useRef, useState } from "react";
import SwitchIcon from "~icons/material-symbols/cameraswitch-outline-rounded";
import CheckIcon from "~icons/material-symbols/check-rounded";
import CloseIcon from "~icons/material-symbols/close-rounded";
import ScanIcon from "~icons/material-symbols/document-scanner-outline-rounded";
import TorchOffIcon from "~icons/material-symbols/flashlight-off-outline-rounded";
import TorchIcon from "~icons/material-symbols/flashlight-on-outline-rounded";
import GalleryIcon from "~icons/material-symbols/photo-library-outline-rounded";
import RetakeIcon from "~icons/material-symbols/refresh-rounded";
import { AppLogger } from "../../../core/AppLogger";
import { useAtomValue } from "../../../core/state/atom";
import { clockProvider } from "../../../core/state/services";
import type { Text } from "../../../core/text/Text";
import { classes } from "../../../core/ui/classes";
import { commonTexts } from "../../../core/ui/commonTexts";
import { useClosePage } from "../../../core/ui/navigator/useClosePage";
import { useObjectUrl } from "../../../core/ui/useObjectUrl";
import { useText } from "../../../core/ui/useText";
import { Button, Spinner } from "../../../core/ui/widgets/Button";
import {
  type Camera,
  type CameraFacing,
  countCameras,
  openCamera,
  takePhoto,
} from "../../../platform/Camera";
import { type AccessTrouble, MediaAccessError } from "../../../platform/openMediaStream";
import { pickFile } from "../../../platform/pickFile";
import type { CameraCaptureResult } from "../pages";
import { texts } from "./texts";
import { useMediaIntake } from "./useMediaIntake";

const troubleTexts: Record<AccessTrouble, Text> = {
  missing: texts.cameraMissing,
  refused: texts.cameraRefused,
  blocked: texts.cameraBlocked,
  busy: texts.cameraBusy,
};

interface CustomCameraScreenProps {
  offersPicture?: boolean;
  offersText?: boolean;
}

/** Takes a photo or picks one, then asks whether it is the right one. */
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
    // Otherwise the learner has been told why. The photo stays: there may soon be room for it.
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

interface ViewfinderProps {
  onCaptured: (file: File) => void;
  onAlbum: () => void;
  onClose: () => void;
}

function Viewfinder({ onCaptured, onAlbum, onClose }: ViewfinderProps) {
  const say = useText();
  const clock = useAtomValue(clockProvider);
  const video = useRef<HTMLVideoElement>(null);
  const [facing, setFacing] = useState<CameraFacing>("environment");
  const [attempt, setAttempt] = useState(0);
  const [camera, setCamera] = useState<Camera>();
  const [trouble, setTrouble] = useState<AccessTrouble>();
  const [cameraCount, setCameraCount] = useState(1);
  const [isTorchOn, setTorchOn] = useState(false);
  const [focus, setFocus] = useState<{ x: number; y: number; at: number }>();
  const [size, setSize] = useState<{ width: number; height: number }>();

  // `attempt` stands for a tap on "Try again".
  // biome-ignore lint/correctness/useExhaustiveDependencies: see above
  useEffect(() => {
    let isGone = false;
    let opened: Camera | undefined;
    openCamera(facing).then(
      async (ready) => {
        opened = ready;
        if (isGone) return ready.close();
        setCamera(ready);
        setTrouble(undefined);
        setTorchOn(false);
        setCameraCount(await countCameras());
      },
      (error) => !isGone && setTrouble(error instanceof MediaAccessError ? error.trouble : "missing"),
    );
    return () => {
      isGone = true;
      opened?.close();
    };
  }, [facing, attempt]);

  useEffect(() => {
    if (video.current && camera && !trouble) video.current.srcObject = camera.stream;
  }, [camera, trouble]);

  // A phone that was locked has taken the camera away.
  useEffect(() => {
    const onVisible = () => {
      const hasEnded = camera?.stream.getVideoTracks().some((track) => track.readyState === "ended");
      if (document.visibilityState === "visible" && hasEnded) setAttempt((count) => count + 1);
    };
    document.addEventListener("visibilitychange", onVisible);
    return () => document.removeEventListener("visibilitychange", onVisible);
  }, [camera]);

  useEffect(() => {
    if (!focus) return;
    const timer = setTimeout(() => setFocus(undefined), 2000);
    return () => clearTimeout(timer);
  }, [focus]);

  const shoot = async () => {
    if (!camera || !video.current?.videoWidth) return;
    // The picture stands still at once: the photo has been taken.
    video.current.pause();
    try {
      onCaptured(await takePhoto(video.current, `photo_${clock.now()}.jpg`));
    } catch (error) {
      void video.current?.play();
      AppLogger.error("Take picture error: ", error);
    }
  };
  const toggleTorch = async () => {
    try {
      await camera?.setTorch(!isTorchOn);
      setTorchOn(!isTorchOn);
    } catch (error) {
      AppLogger.warning("Error setting flash mode: ", error);
    }
  };
  const openPhoneCamera = async () => {
    const file = await pickFile({ accept: "image/*", camera: true });
    if (file) onCaptured(file);
  };

  return (
    <>
      <div className="flex items-center justify-between px-4 py-2">
        <RoundButton label={say(commonTexts.close)} onClick={onClose}>
          <CloseIcon />
        </RoundButton>
        {camera?.hasTorch && (
          <RoundButton label={say(texts.torch)} aria-pressed={isTorchOn} onClick={toggleTorch}>
            {isTorchOn ? <TorchIcon className="text-amber" /> : <TorchOffIcon />}
          </RoundButton>
        )}
      </div>
      <div className="relative flex min-h-0 flex-1 items-center justify-center">
        {trouble ? (
          <div role="alert" className="flex max-w-80 flex-col items-center gap-3 px-4 text-center">
            <p>{say(troubleTexts[trouble])}</p>
            {trouble !== "missing" && (
              <Button kind="secondary" wide onClick={() => setAttempt(attempt + 1)}>
                {say(commonTexts.retry)}
              </Button>
            )}
            <Button kind="secondary" wide onClick={openPhoneCamera}>
              {say(texts.phoneCamera)}
            </Button>
          </div>
        ) : (
          <video
            ref={video}
            autoPlay
            playsInline
            muted
            className={classes("max-h-full max-w-full", !camera && "invisible")}
            onResize={({ currentTarget: { videoWidth: width, videoHeight: height } }) =>
              setSize({ width, height })
            }
            onClick={(event) => {
              if (!camera?.canFocus) return;
              const { left, top, width, height } = event.currentTarget.getBoundingClientRect();
              const point = { x: (event.clientX - left) / width, y: (event.clientY - top) / height };
              camera.focusAt(point).catch((error) => AppLogger.warning("Focus set error: ", error));
              setFocus({ x: event.clientX, y: event.clientY, at: clock.now() });
            }}
          />
        )}
        {camera && !trouble && size && <Thirds {...size} />}
        {focus && (
          <span
            key={focus.at}
            aria-hidden
            className="pointer-events-none fixed size-17.5 -translate-1/2 animate-[focus-in_300ms_ease-out] rounded-md border-[#ffc107] border-[1.5px]"
            style={{ left: focus.x, top: focus.y }}
          />
        )}
      </div>
      <div className="flex items-center justify-around px-4 pt-4">
        <RoundButton label={say(texts.album)} onClick={onAlbum}>
          <GalleryIcon />
        </RoundButton>
        <button
          type="button"
          aria-label={say(texts.shutter)}
          disabled={!camera}
          onClick={shoot}
          className="flex size-20 items-center justify-center rounded-full border-4 border-white transition active:scale-92 disabled:opacity-40"
        >
          <span className="size-16 rounded-full bg-brand" />
        </button>
        <RoundButton
          label={say(texts.switchCamera)}
          disabled={cameraCount < 2}
          onClick={() => setFacing(facing === "user" ? "environment" : "user")}
        >
          <SwitchIcon />
        </RoundButton>
      </div>
    </>
  );
}

/** Lines over the picture, by which a page is held straight. */
function Thirds({ width, height }: { width: number; height: number }) {
  const [x, y] = [width / 3, height / 3];
  return (
    <svg
      aria-hidden
      viewBox={`0 0 ${width} ${height}`}
      className="pointer-events-none absolute inset-0 size-full stroke-white/25"
    >
      <path
        d={`M${x} 0V${height}M${2 * x} 0V${height}M0 ${y}H${width}M0 ${2 * y}H${width}`}
        vectorEffect="non-scaling-stroke"
      />
    </svg>
  );
}

function RoundButton({ label, ...props }: ComponentProps<"button"> & { label: string }) {
  return (
    <button
      type="button"
      aria-label={label}
      className="flex size-14 items-center justify-center rounded-full border border-white/30 bg-white/10 text-2xl transition active:scale-92 disabled:opacity-30"
      {...props}
    />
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
