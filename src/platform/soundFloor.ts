let fallSilent: (() => void) | undefined;

/** Only one part of the app is heard at a time: whoever begins silences the one before. */
export function takeSoundFloor(silenceMe: () => void) {
  if (fallSilent === silenceMe) return;
  const before = fallSilent;
  fallSilent = silenceMe;
  before?.();
}

/** Whether nobody else has begun since. */
export const hasSoundFloor = (silenceMe: () => void): boolean => fallSilent === silenceMe;
