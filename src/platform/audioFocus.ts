let silenceCurrent: (() => void) | undefined;

/** Requests audio focus, and stops what is playing. `silenceMe` is called when something else requests it. */
export function requestAudioFocus(silenceMe: () => void) {
  if (silenceCurrent === silenceMe) return;
  const silencePrevious = silenceCurrent;
  silenceCurrent = silenceMe;
  silencePrevious?.();
}

/** Whether no other part of the app has requested audio focus since. */
export const hasAudioFocus = (silenceMe: () => void): boolean => silenceCurrent === silenceMe;
