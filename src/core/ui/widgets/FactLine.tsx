import { Fragment } from "react";
import { classes } from "../classes";

interface FactLineProps {
  /** Separated by " · ". */
  children: string;
  className?: string;
}

/** Short facts, separated by dots. Lines neither start nor end with a dot. */
export function FactLine({ children, className }: FactLineProps) {
  return (
    <span className={classes("block overflow-x-clip", className)}>
      {/* Each fact starts with a dot. At the start of a line, the dot is clipped. */}
      <span className="-ml-[0.5em] block">
        {children.split(" · ").map((fact, index) => (
          <Fragment key={index}>
            <span className="relative inline-block pl-[0.5em] before:absolute before:left-0 before:content-['·']">
              {fact}
            </span>{" "}
          </Fragment>
        ))}
      </span>
    </span>
  );
}
