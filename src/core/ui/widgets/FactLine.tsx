import { Fragment } from "react";
import { classes } from "../classes";

interface FactLineProps {
  /** With " · " between the facts. */
  children: string;
  className?: string;
}

/** Short facts in a row. The dots stand between those that are beside each other: no line ends or begins with one. */
export function FactLine({ children, className }: FactLineProps) {
  return (
    <span className={classes("block overflow-x-clip", className)}>
      {/* Each fact brings its dot along, and that of a line's first one is out of sight. */}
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
