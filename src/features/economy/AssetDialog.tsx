import type { ReactNode } from "react";
import type { Text } from "../../core/text/Text";
import { useText } from "../../core/ui/useText";
import { LayerTitle } from "../../core/ui/widgets/LayerTitle";

interface AssetDialogProps {
  icon: ReactNode;
  title: Text;
  detail: Text;
  children?: ReactNode;
  /** Buttons below each other, the main one first. */
  actions: ReactNode;
}

/** The layout of all dialogs about energy, gems and daily limits. */
export function AssetDialog({ icon, title, detail, children, actions }: AssetDialogProps) {
  const say = useText();
  return (
    <div className="flex flex-col items-center text-center">
      <span className="mb-3 flex size-14 items-center justify-center rounded-full bg-brand-soft text-3xl text-brand">
        {icon}
      </span>
      <LayerTitle className="text-balance font-bold text-lg">{say(title)}</LayerTitle>
      <p className="mt-1 text-balance text-muted text-sm">{say(detail)}</p>
      {children && <div className="mt-4 w-full rounded-2xl bg-raised px-3 py-3 text-sm">{children}</div>}
      <div className="mt-5 flex w-full flex-col gap-1">{actions}</div>
    </div>
  );
}

interface AssetColumn {
  label: Text;
  icon: ReactNode;
  value: ReactNode;
}

export function AssetColumns({ columns }: { columns: readonly AssetColumn[] }) {
  const say = useText();
  return (
    <dl className="grid grid-cols-[repeat(3,auto)] divide-x divide-line">
      {columns.map(({ label, icon, value }) => (
        <div key={label.en} className="flex flex-col justify-between gap-0.5 px-1">
          <dt className="text-muted text-xs">{say(label)}</dt>
          <dd className="flex items-center justify-center gap-0.5 font-bold text-base tabular-nums">
            {icon}
            {value}
          </dd>
        </div>
      ))}
    </dl>
  );
}
