import { EnergyCounterChip } from "../economy/EnergyCounterChip";

/** The learner's gems, beside the title of pages that charge gems. */
export function GemBalance() {
  return (
    <span className="pr-2">
      <EnergyCounterChip asset="gem" />
    </span>
  );
}
