import { EnergyCounterChip } from "../economy/EnergyCounterChip";

/** Beside the title of a page that takes gems: how many there are. */
export function GemBalance() {
  return (
    <span className="pr-2">
      <EnergyCounterChip asset="gem" />
    </span>
  );
}
