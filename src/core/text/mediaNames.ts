/** Whether a name in a package or card is a plain file name. Others could be used for path traversal. */
export function isPlainFileName(name: string): boolean {
  return name !== "" && name !== "." && name !== ".." && !/[/\\\0]/.test(name);
}

/** In characters. File systems allow 255 bytes, and a character may need four. */
const maxBaseLength = 60;

/** Makes a picked file's name safe for cards: it cannot end a sound tag or an attribute, and is no path. */
export function cleanMediaName(name: string): string {
  const clean = name.replace(/[[\]<>"'\\/:*?|\u0000-\u001f\u007f]/g, "_").trim();
  const [, base = "", extension = ""] = /^(.*?)(\.[^.]{1,8})?$/s.exec(clean) ?? [];
  const shortBase = [...base.replace(/^\.+/, "")].slice(0, maxBaseLength).join("").trim();
  return (shortBase || "file") + extension;
}

/** "a.jpg" with the number 2 is "a_2.jpg". */
export function numberedName(name: string, number: number): string {
  const dot = name.lastIndexOf(".");
  return dot > 0 ? `${name.slice(0, dot)}_${number}${name.slice(dot)}` : `${name}_${number}`;
}
