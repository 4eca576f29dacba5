import { requestAudioFocus } from "./audioFocus";

/**
 * Why the camera or microphone is not available: the device has none, the learner has refused it this time,
 * the browser no longer asks, or another app uses it.
 */
export type MediaAccessErrorKind = "missing" | "refused" | "blocked" | "busy";

export class MediaAccessError extends Error {
  override name = "MediaAccessError";

  constructor(readonly kind: MediaAccessErrorKind) {
    super(kind);
  }
}

let isOpenForLatest = () => false;

/** Whether the app records or listens, so that nothing may start to play. */
export const isMicrophoneOpen = (): boolean => isOpenForLatest();

/** Call it before the microphone opens, which would record what the phone plays. */
export function silenceForMicrophone(isOpen: () => boolean) {
  requestAudioFocus(() => {});
  isOpenForLatest = isOpen;
}

/** Opens the camera or the microphone. The caller must end it with `stopStream`. */
export async function openMediaStream(
  device: "camera" | "microphone",
  constraints: MediaTrackConstraints = {},
): Promise<MediaStream> {
  if (!navigator.mediaDevices?.getUserMedia) throw new MediaAccessError("missing");
  let stream: MediaStream | undefined;
  if (device === "microphone") silenceForMicrophone(() => stream?.active ?? false);
  try {
    stream = await navigator.mediaDevices.getUserMedia(
      device === "camera" ? { video: constraints } : { audio: constraints },
    );
    return stream;
  } catch (error) {
    throw new MediaAccessError(await findErrorKind(error, device));
  }
}

async function findErrorKind(error: unknown, device: "camera" | "microphone"): Promise<MediaAccessErrorKind> {
  const { name } = error as Error;
  if (name === "NotAllowedError" || name === "SecurityError") return refusalOf(device);
  return name === "NotReadableError" || name === "AbortError" ? "busy" : "missing";
}

/** Whether the learner refused only this time, or the browser no longer asks. */
export async function refusalOf(device: "camera" | "microphone"): Promise<"refused" | "blocked"> {
  const permission = await navigator.permissions
    ?.query({ name: device as PermissionName })
    .catch(() => undefined);
  return permission?.state === "denied" ? "blocked" : "refused";
}

export function stopStream(stream: MediaStream) {
  for (const track of stream.getTracks()) track.stop();
}
