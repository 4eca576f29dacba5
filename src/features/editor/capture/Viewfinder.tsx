import { type ComponentProps, useEffect, useRef, useState } from "react";
import SwitchIcon from "~icons/material-symbols/cameraswitch-outline-rounded";
import CloseIcon from "~icons/material-symbols/close-rounded";
import TorchOffIcon from "~icons/material-symbols/flashlight-off-outline-rounded";
import TorchIcon from "~icons/material-symbols/flashlight-on-outline-rounded";
import GalleryIcon from "~icons/material-symbols/photo-library-outline-rounded";
import { AppLogger } from "../../../core/AppLogger";
import { useAtomValue } from "../../../core/state/atom";
import { clockProvider } from "../../../core/state/services";
import type { Text } from "../../../core/text/Text";
import { classes } from "../../../core/ui/classes";
import { commonTexts } from "../../../core/ui/commonTexts";
import { useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { takePhoto } from "../../../platform/Camera";
import type { MediaAccessErrorKind } from "../../../platform/openMediaStream";
import { pickFile } from "../../../platform/pickFile";
import { texts } from "./texts";
import { useCamera } from "./useCamera";

const errorTexts: Record<MediaAccessErrorKind, Text> = {
  missing: texts.cameraMissing,
  refused: texts.cameraRefused,
  blocked: texts.cameraBlocked,
  busy: texts.cameraBusy,
};

interface ViewfinderProps {
  onCaptured: (file: File) => void;
  onAlbum: () => void;
  onClose: () => void;
}

/** The camera's picture with its buttons. */
export function Viewfinder({ onCaptured, onAlbum, onClose }: ViewfinderProps) {
  const say = useText();
  const clock = useAtomValue(clockProvider);
  const video = useRef<HTMLVideoElement>(null);
  const { camera, errorKind, cameraCount, isTorchOn, retry, turn, toggleTorch } = useCamera();
  const [focus, setFocus] = useState<{ x: number; y: number; at: number }>();
  const [size, setSize] = useState<{ width: number; height: number }>();

  useEffect(() => {
    if (video.current && camera && !errorKind) video.current.srcObject = camera.stream;
  }, [camera, errorKind]);

  useEffect(() => {
    if (!focus) return;
    const timer = setTimeout(() => setFocus(undefined), 2000);
    return () => clearTimeout(timer);
  }, [focus]);

  const shoot = async () => {
    if (!video.current?.videoWidth) return;
    // Freezes the picture at once, so that the learner knows that the photo has been taken.
    video.current.pause();
    try {
      onCaptured(await takePhoto(video.current, `photo_${clock.now()}.jpg`));
    } catch (error) {
      void video.current?.play();
      AppLogger.error("Take picture error: ", error);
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
      <main className="relative flex min-h-0 flex-1 items-center justify-center">
        {errorKind ? (
          <div role="alert" className="flex max-w-80 flex-col items-center gap-3 px-4 text-center">
            <p>{say(errorTexts[errorKind])}</p>
            {errorKind !== "missing" && (
              <Button kind="secondary" wide onClick={retry}>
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
            onEmptied={() => setSize(undefined)}
            onClick={(event) => {
              if (!camera?.canFocus) return;
              const { left, top, width, height } = event.currentTarget.getBoundingClientRect();
              const point = { x: (event.clientX - left) / width, y: (event.clientY - top) / height };
              camera.focusAt(point).catch((error) => AppLogger.warning("Focus set error: ", error));
              setFocus({ x: event.clientX, y: event.clientY, at: clock.now() });
            }}
          />
        )}
        {camera && !errorKind && size && <Thirds {...size} />}
        {focus && (
          <span
            key={focus.at}
            aria-hidden
            className="pointer-events-none fixed size-17.5 -translate-1/2 animate-[focus-in_300ms_ease-out] rounded-md border-[#ffc107] border-[1.5px]"
            style={{ left: focus.x, top: focus.y }}
          />
        )}
      </main>
      <div className="flex items-center justify-around px-4 pt-4">
        <RoundButton label={say(texts.album)} onClick={onAlbum}>
          <GalleryIcon />
        </RoundButton>
        <button
          type="button"
          aria-label={say(texts.shutter)}
          // Until the first frame, there is nothing to take.
          disabled={!camera || !size}
          onClick={shoot}
          className="flex size-20 items-center justify-center rounded-full border-4 border-white transition active:scale-92 disabled:opacity-40"
        >
          <span className="size-16 rounded-full bg-brand" />
        </button>
        <RoundButton label={say(texts.switchCamera)} disabled={cameraCount < 2} onClick={turn}>
          <SwitchIcon />
        </RoundButton>
      </div>
    </>
  );
}

/** Draws a grid over the picture, which helps to hold the camera straight. */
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
