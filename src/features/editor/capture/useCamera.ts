import { useEffect, useState } from "react";
import { AppLogger } from "../../../core/AppLogger";
import { type Camera, type CameraFacing, countCameras, openCamera } from "../../../platform/Camera";
import { type AccessTrouble, MediaAccessError } from "../../../platform/openMediaStream";

/** Holds a camera of the phone open as long as somebody looks through it. */
export function useCamera() {
  const [facing, setFacing] = useState<CameraFacing>("environment");
  const [attempt, setAttempt] = useState(0);
  const [camera, setCamera] = useState<Camera>();
  const [trouble, setTrouble] = useState<AccessTrouble>();
  const [cameraCount, setCameraCount] = useState(1);
  const [isTorchOn, setTorchOn] = useState(false);

  // `attempt` stands for a tap on "Try again", and for a phone that was unlocked.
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

  // A phone that was locked has taken the camera away.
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
    trouble,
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
