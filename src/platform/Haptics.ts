/** Short vibrations. They do nothing on devices without a motor. */
export interface Haptics {
  selectionClick(): void;
  lightImpact(): void;
  heavyImpact(): void;
}

const pulse = (ms: number) => () => {
  // Browsers refuse to vibrate before the learner has touched the page.
  if (globalThis.navigator?.userActivation?.hasBeenActive !== false) globalThis.navigator?.vibrate?.(ms);
};

export const deviceHaptics: Haptics = {
  selectionClick: pulse(8),
  lightImpact: pulse(15),
  heavyImpact: pulse(45),
};
