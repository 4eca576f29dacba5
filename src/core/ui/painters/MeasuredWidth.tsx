import { type ReactNode, useLayoutEffect, useRef, useState } from "react";

interface MeasuredWidthProps {
  className?: string;
  children: (width: number) => ReactNode;
}

/** Passes its width to a drawing, in sixteenths of a rem, like all lengths of charts. */
export function MeasuredWidth({ className, children }: MeasuredWidthProps) {
  const box = useRef<HTMLDivElement>(null);
  const [width, setWidth] = useState<number>();
  useLayoutEffect(() => {
    const element = box.current!;
    const measure = () => {
      const rem = Number.parseFloat(getComputedStyle(document.documentElement).fontSize);
      setWidth((element.clientWidth * 16) / rem);
    };
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    measure();
    return () => observer.disconnect();
  }, []);
  return (
    <div ref={box} className={className}>
      {width !== undefined && children(width)}
    </div>
  );
}
