import GemIcon from "~icons/material-symbols/diamond-rounded";

/** On the button that pays it; nothing while it is unknown. */
export const GamePrice = ({ gems }: { gems: number | undefined }) =>
  gems !== undefined && (
    <span className="flex items-center gap-0.5 tabular-nums">
      <GemIcon className="text-sm" />
      {gems}
    </span>
  );
