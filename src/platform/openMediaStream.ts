import { takeSoundFloor } from "./soundFloor";

/**
 * Why there is no camera or microphone: the device has none, the learner said no this time, the browser no longer asks,
 * or another app holds it.
 */
export type AccessTrouble = "missing" | "refused" | "blocked" | "busy";

export class MediaAccessError extends Error {
  override name = "MediaAccessError";

  constructor(readonly trouble: AccessTrouble) {
    super(trouble);
  }
}

/** The camera's or the microphone's stream. Whoever opens one stops its tracks. */
export async function openMediaStream(
  device: "camera" | "microphone",
  constraints: MediaTrackConstraints = {},
): Promise<MediaStream> {
  if (!navigator.mediaDevices?.getUserMedia) throw new MediaAccessError("missing");
  // What the phone plays would be recorded too.
  if (device === "microphone") takeSoundFloor(() => {});
  try {
    return await navigator.mediaDevices.getUserMedia(
      device === "camera" ? { video: constraints } : { audio: constraints },
    );
  } catch (error) {
    throw new MediaAccessError(await troubleOf(error, device));
  }
}

async function troubleOf(error: unknown, device: "camera" | "microphone"): Promise<AccessTrouble> {
  const { name } = error as Error;
  if (name === "NotAllowedError" || name === "SecurityError") return refusalOf(device);
  return name === "NotReadableError" || name === "AbortError" ? "busy" : "missing";
}

/** Which kind of no it was. */
export async function refusalOf(device: "camera" | "microphone"): Promise<"refused" | "blocked"> {
  const permission = await navigator.permissions
    ?.query({ name: device as PermissionName })
    .catch(() => undefined);
  return permission?.state === "denied" ? "blocked" : "refused";
}

export function stopStream(stream: MediaStream) {
  for (const track of stream.getTracks()) track.stop();
}
