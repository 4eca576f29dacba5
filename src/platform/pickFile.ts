interface PickOptions {
  /** By default, all files are offered: phones do not know the types of many files, and would hide them. */
  accept?: "image/*" | "audio/*";
  /** Opens the phone's camera instead of its files. */
  camera?: boolean;
}

/** Opens the phone's file picker. Returns `undefined` if it is closed without a choice. */
export function pickFile({ accept, camera }: PickOptions = {}): Promise<File | undefined> {
  const input = document.createElement("input");
  input.type = "file";
  if (accept) input.accept = accept;
  if (camera) input.capture = "environment";
  // Safari on phones may drop an input that is not in the page before a file is chosen.
  input.hidden = true;
  document.body.append(input);
  return new Promise<File | undefined>((resolve) => {
    input.addEventListener("change", () => resolve(input.files?.[0]));
    input.addEventListener("cancel", () => resolve(undefined));
    input.click();
  }).finally(() => input.remove());
}
