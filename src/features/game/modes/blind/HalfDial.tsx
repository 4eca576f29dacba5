interface HalfDialProps {
  /** One for each part, from left to right. */
  colours: readonly string[];
  selected?: number;
}

const width = 200;
const middle = width / 2;
const line = 14;

const pointAt = (share: number, radius: number) =>
  [middle - radius * Math.cos(Math.PI * share), middle - radius * Math.sin(Math.PI * share)].join(" ");

/** The upper half of a dial in equal parts, with a hand on the selected one. */
export function HalfDial({ colours, selected }: HalfDialProps) {
  const radius = middle - line / 2 - 1;
  const count = colours.length;
  const hasHand = selected !== undefined && selected >= 0 && selected < count;
  return (
    <svg aria-hidden viewBox={`0 0 ${width} ${middle + 10}`} className="w-full">
      {colours.map((colour, index) => {
        const [from, to] = [index / count, (index + 1) / count];
        const isSelected = index === selected;
        return (
          <g key={colour}>
            <path
              d={`M${middle} ${middle}L${pointAt(from, radius)}A${radius} ${radius} 0 0 1 ${pointAt(to, radius)}Z`}
              fill={colour}
              className="transition-opacity duration-300"
              opacity={isSelected ? 0.35 : 0.08}
            />
            <path
              d={`M${pointAt(from + 0.008, radius)}A${radius} ${radius} 0 0 1 ${pointAt(to - 0.008, radius)}`}
              fill="none"
              stroke={colour}
              strokeWidth={line}
            />
          </g>
        );
      })}
      <g
        className="transition-transform duration-500 ease-out-back"
        style={{
          transformOrigin: `${middle}px ${middle}px`,
          // Without a selection, the hand points to the left end, as on a gauge.
          transform: `rotate(${hasHand ? (180 * (selected + 0.5)) / count : 6}deg)`,
        }}
      >
        <path
          d={`M${middle} ${middle - 5}L${line + 22} ${middle}L${middle} ${middle + 5}Z`}
          className="fill-ink"
        />
      </g>
      <circle cx={middle} cy={middle} r={9} className="fill-ink" />
      <circle cx={middle} cy={middle} r={3.5} className="fill-surface" />
    </svg>
  );
}
