import { classes } from "../classes";

/**
 * A placeholder for loading content. It appears with a delay, so that it does not flash if loading is quick.
 */
export function Skeleton({ className }: { className?: string }) {
  return (
    <div
      aria-hidden
      className={classes("rounded-2xl bg-raised", className)}
      style={{ animation: "skeleton-in 200ms 200ms backwards, skeleton 1.4s ease-in-out 400ms infinite" }}
    />
  );
}

/** A placeholder for a list. */
export function ListSkeleton({ rows = 4 }: { rows?: number }) {
  return (
    <div className="flex flex-col gap-3">
      {Array.from({ length: rows }, (_, index) => (
        <Skeleton key={index} className="h-18" />
      ))}
    </div>
  );
}
