import { useEffect, useState } from "react";
import { AppLogger } from "../../../core/AppLogger";
import { type Camera, type CameraFacing, countCameras, openCamera } from "../../../platform/Camera";
import { MediaAccessError, type MediaAccessErrorKind } from "../../../platform/openMediaStream";

/** Opens a camera, and closes it when the component unmounts. */
export function useCamera() {
  const [facing, setFacing] = useState<CameraFacing>("environment");
  const [attempt, setAttempt] = useState(0);
  const [camera, setCamera] = useState<Camera>();
  const [errorKind, setErrorKind] = useState<MediaAccessErrorKind>();
  const [cameraCount, setCameraCount] = useState(1);
  const [isTorchOn, setTorchOn] = useState(false);

  // biome-ignore lint/correctness/useExhaustiveDependencies: `attempt` opens the camera again
  useEffect(() => {
    let isGone = false;
    let opened: Camera | undefined;
    openCamera(facing).then(
      async (ready) => {
        opened = ready;
        if (isGone) return ready.close();
        setCamera(ready);
        setErrorKind(undefined);
        setTorchOn(false);
        setCameraCount(await countCameras());
      },
      (error) => !isGone && setErrorKind(error instanceof MediaAccessError ? error.kind : "missing"),
    );
    return () => {
      isGone = true;
      opened?.close();
    };
  }, [facing, attempt]);

  // Opens the camera again after the phone was locked, which ends its stream.
  useEffect(() => {
    const onVisible = () => {
      const hasEnded = camera?.stream.getVideoTracks().some((track) => track.readyState === "ended");
      if (document.visibilityState === "visible" && hasEnded) setAttempt((count) => count + 1);
    };
    document.addEventListener("visibilitychange", onVisible);
    return () => document.removeEventListener("visibilitychange", onVisible);
  }, [camera]);

  return {
    camera,
    errorKind,
    cameraCount,
    isTorchOn,
    retry: () => setAttempt(attempt + 1),
    turn: () => setFacing(facing === "user" ? "environment" : "user"),
    toggleTorch: async () => {
      try {
        await camera?.setTorch(!isTorchOn);
        setTorchOn(!isTorchOn);
      } catch (error) {
        AppLogger.warning("Error setting flash mode: ", error);
      }
    },
  };
}
