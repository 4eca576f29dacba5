/** Short pulses of the phone's motor; a device without one stays still. */
export interface Haptics {
  selectionClick(): void;
  lightImpact(): void;
  heavyImpact(): void;
}

const pulse = (ms: number) => () => {
  // Browsers refuse it before the learner has touched the page.
  if (globalThis.navigator?.userActivation?.hasBeenActive !== false) globalThis.navigator?.vibrate?.(ms);
};

export const deviceHaptics: Haptics = {
  selectionClick: pulse(8),
  lightImpact: pulse(15),
  heavyImpact: pulse(45),
};
