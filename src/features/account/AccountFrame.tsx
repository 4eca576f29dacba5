import type { FormEvent, ReactNode } from "react";
import BackIcon from "~icons/material-symbols/arrow-back-rounded";
import { bottomControls } from "../../core/ui/bottomControls";
import { commonTexts } from "../../core/ui/commonTexts";
import { useNavigator } from "../../core/ui/navigator/navigatorProvider";
import { useText } from "../../core/ui/useText";
import { IconButton } from "../../core/ui/widgets/IconButton";

interface AccountFrameProps {
  title: ReactNode;
  onSubmit: () => void;
  /** The way to the other page. */
  footer: ReactNode;
  children: ReactNode;
}

/** What the login and the registration look like: a greeting, one form, and the way to the other page. */
export function AccountFrame({ title, onSubmit, footer, children }: AccountFrameProps) {
  const say = useText();
  const navigator = useNavigator();
  const submit = (event: FormEvent) => {
    event.preventDefault();
    hideKeyboard();
    onSubmit();
  };
  return (
    <div className="flex h-full flex-col overflow-y-auto overscroll-contain bg-page pt-[env(safe-area-inset-top)]">
      <div className="flex min-h-13 shrink-0 items-center px-2">
        <IconButton icon={<BackIcon />} label={say(commonTexts.back)} onClick={() => navigator.back()} />
      </div>
      <main className="mx-auto flex w-full max-w-md flex-1 flex-col px-7 pb-[max(1.25rem,env(safe-area-inset-bottom))]">
        <header className="@container flex items-center justify-between gap-4 pt-2 pb-7">
          <h1 className="min-w-0">{title}</h1>
          <img
            src="/icon.svg"
            alt=""
            className="@max-[15rem]:hidden size-[76px] shrink-0 rounded-[22px] shadow-card"
          />
        </header>
        <form noValidate onSubmit={submit} className="flex flex-col gap-4">
          {children}
        </form>
        <footer
          ref={bottomControls}
          className="mt-auto flex flex-wrap items-center justify-center gap-x-1.5 pt-8 text-muted text-sm"
        >
          {footer}
        </footer>
      </main>
    </div>
  );
}

export function FooterLink({ onTap, children }: { onTap: () => void; children: ReactNode }) {
  return (
    <button type="button" onClick={onTap} className="min-h-11 px-1 font-bold text-brand">
      {children}
    </button>
  );
}

export function hideKeyboard() {
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
}
