interface PickOptions {
  /** Phones know no type for many of our files, and would hide them; so, without this, every file is offered. */
  accept?: "image/*" | "audio/*";
  /** Opens the phone's own camera in place of its files. */
  camera?: boolean;
}

/** The phone's file picker; nothing comes back when it is closed without a choice. */
export function pickFile({ accept, camera }: PickOptions = {}): Promise<File | undefined> {
  const input = document.createElement("input");
  input.type = "file";
  if (accept) input.accept = accept;
  if (camera) input.capture = "environment";
  // Phones with Safari may forget one that is not in the page before a file is chosen.
  input.hidden = true;
  document.body.append(input);
  return new Promise<File | undefined>((resolve) => {
    input.addEventListener("change", () => resolve(input.files?.[0]));
    input.addEventListener("cancel", () => resolve(undefined));
    input.click();
  }).finally(() => input.remove());
}
