import type { ReactNode } from "react";
import { LayerTitle } from "./LayerTitle";

interface DialogBoxProps {
  title: ReactNode;
  children?: ReactNode;
  /** Buttons, the main one last. */
  actions?: ReactNode;
}

/** The content of a dialog. */
export function DialogBox({ title, children, actions }: DialogBoxProps) {
  return (
    <>
      <LayerTitle className="font-bold text-lg">{title}</LayerTitle>
      {children && <div className="mt-2 text-sm text-muted">{children}</div>}
      {actions && <div className="mt-5 flex justify-end gap-2 *:flex-1 *:px-2">{actions}</div>}
    </>
  );
}
