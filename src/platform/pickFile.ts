/**
 * The phone's file picker; nothing comes back when it is closed without a choice. It offers every file: phones know no
 * type for many of ours, and would hide them.
 */
export function pickFile(): Promise<File | undefined> {
  const input = document.createElement("input");
  input.type = "file";
  return new Promise((resolve) => {
    input.addEventListener("change", () => resolve(input.files?.[0]));
    input.addEventListener("cancel", () => resolve(undefined));
    input.click();
  });
}
