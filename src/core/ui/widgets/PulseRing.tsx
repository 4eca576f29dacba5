/** Within a round button, behind its face: goes out from it again and again while something plays or is recorded. */
export function PulseRing() {
  return (
    <span
      aria-hidden
      className="absolute inset-0 -z-1 animate-[pulse-ring_1.6s_linear_infinite] rounded-full bg-brand/35"
    />
  );
}
