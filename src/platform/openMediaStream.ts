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

let microphone: MediaStream | undefined;

/** Whether the app records or listens, so that nothing may start to play. */
export const isMicrophoneOpen = () => microphone?.active ?? false;

/** Opens the camera or the microphone. The caller must end it with `stopStream`. */
export async function openMediaStream(
  device: "camera" | "microphone",
  constraints: MediaTrackConstraints = {},
): Promise<MediaStream> {
  if (!navigator.mediaDevices?.getUserMedia) throw new MediaAccessError("missing");
  // Otherwise, the microphone would record what the phone plays.
  if (device === "microphone") requestAudioFocus(() => {});
  try {
    if (device === "camera") return await navigator.mediaDevices.getUserMedia({ video: constraints });
    microphone = await navigator.mediaDevices.getUserMedia({ audio: constraints });
    return microphone;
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
