import type { ReactNode } from "react";

interface SectionHeadProps {
  icon: ReactNode;
  title: string;
  /** Shown at the right: a figure, or a link to more. */
  children?: ReactNode;
}

export function SectionHead({ icon, title, children }: SectionHeadProps) {
  return (
    <div className="flex @max-[11rem]:flex-wrap items-center justify-between gap-x-3 px-1">
      <h2 className="flex min-w-0 items-center gap-1.5 font-bold text-base">
        <span aria-hidden className="shrink-0 text-brand text-lg">
          {icon}
        </span>
        {title}
      </h2>
      {children}
    </div>
  );
}
