import type { Text } from "../../../core/text/Text";
import { useText } from "../../../core/ui/useText";
import { Card } from "../../../core/ui/widgets/Card";

interface Figure {
  title: Text;
  value: string;
  /** The CSS class for its text colour. */
  look: string;
}

export function TwoFigureCard({ figures }: { figures: readonly [Figure, Figure] }) {
  const say = useText();
  return (
    <Card className="px-2">
      <dl className="grid grid-cols-2 divide-x divide-line text-center">
        {figures.map(({ title, value, look }) => (
          <div key={title.en} className="flex min-w-0 flex-col justify-between gap-1 px-2">
            <dt className="text-muted text-sm">{say(title)}</dt>
            <dd className={`font-black text-xl tabular-nums ${look}`}>{value}</dd>
          </div>
        ))}
      </dl>
    </Card>
  );
}
