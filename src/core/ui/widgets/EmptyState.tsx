import type { ReactNode } from "react";

interface EmptyStateProps {
  icon?: ReactNode;
  title: ReactNode;
  body?: ReactNode;
  action?: ReactNode;
}

/** Tells that there is no content yet, why, and what to do about it. */
export function EmptyState({ icon, title, body, action }: EmptyStateProps) {
  return (
    <div className="mx-auto flex max-w-80 flex-col items-center px-4 py-12 text-center">
      {icon && (
        <div className="mb-4 flex size-16 items-center justify-center rounded-3xl bg-brand-soft text-3xl text-brand">
          {icon}
        </div>
      )}
      <p className="font-bold text-lg">{title}</p>
      {body && <p className="mt-1.5 text-sm text-muted">{body}</p>}
      {action && <div className="mt-5">{action}</div>}
    </div>
  );
}
