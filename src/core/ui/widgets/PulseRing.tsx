/** An animated ring behind the icon of a round button, for something that plays or is recorded. */
export function PulseRing() {
  return (
    <span
      aria-hidden
      className="absolute inset-0 -z-1 animate-[pulse-ring_1.6s_linear_infinite] rounded-full bg-brand/35"
    />
  );
}
