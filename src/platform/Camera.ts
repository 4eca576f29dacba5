import { openMediaStream, stopStream } from "./openMediaStream";

export type CameraFacing = "environment" | "user";

/** Capabilities that TypeScript's types lack. Not all phones have them. */
interface CameraCapabilities extends MediaTrackCapabilities {
  torch?: boolean;
  focusMode?: string[];
}
interface CameraConstraints extends MediaTrackConstraintSet {
  torch?: boolean;
  focusMode?: string;
  pointsOfInterest?: { x: number; y: number }[];
}

export interface Camera {
  readonly stream: MediaStream;
  readonly hasTorch: boolean;
  readonly canFocus: boolean;
  setTorch(isOn: boolean): Promise<void>;
  /** The coordinates are fractions of the picture's width and height. */
  focusAt(point: { x: number; y: number }): Promise<void>;
  close(): void;
}

export async function openCamera(facing: CameraFacing): Promise<Camera> {
  const stream = await openMediaStream("camera", {
    facingMode: facing,
    // More than cards store, and supported by all phones.
    width: { ideal: 2560 },
    height: { ideal: 1920 },
  });
  const track = stream.getVideoTracks()[0]!;
  const capabilities: CameraCapabilities = track.getCapabilities?.() ?? {};
  const constrain = (constraints: CameraConstraints) => track.applyConstraints({ advanced: [constraints] });
  const focusMode = ["single-shot", "continuous"].find((mode) => capabilities.focusMode?.includes(mode));
  return {
    stream,
    hasTorch: !!capabilities.torch,
    canFocus: !!focusMode,
    setTorch: (isOn) => constrain({ torch: isOn }),
    focusAt: (point) => constrain({ focusMode, pointsOfInterest: [point] }),
    close: () => stopStream(stream),
  };
}

export async function countCameras(): Promise<number> {
  const devices = await navigator.mediaDevices.enumerateDevices();
  return devices.filter(({ kind }) => kind === "videoinput").length;
}

/** Returns the current picture of the preview. */
export async function takePhoto(video: HTMLVideoElement, name: string): Promise<File> {
  const canvas = new OffscreenCanvas(video.videoWidth, video.videoHeight);
  canvas.getContext("2d")!.drawImage(video, 0, 0);
  return new File([await canvas.convertToBlob({ type: "image/jpeg", quality: 0.95 })], name, {
    type: "image/jpeg",
  });
}
