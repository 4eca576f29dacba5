/** A name out of a package or a card may only ever mean a file in the media folder itself. */
export function isPlainFileName(name: string): boolean {
  return name !== "" && name !== "." && name !== ".." && !/[/\\\0]/.test(name);
}

/** Long names come with downloads; a file system takes 255 bytes, and a sign may need four. */
const longestBase = 60;

/**
 * A picked file's name as cards can write it: nothing in it ends a sound tag or an attribute, or reads as a path.
 */
export function cleanMediaName(name: string): string {
  const clean = name.replace(/[[\]<>"'\\/:*?|\u0000-\u001f\u007f]/g, "_").trim();
  const [, base = "", extension = ""] = /^(.*?)(\.[^.]{1,8})?$/s.exec(clean) ?? [];
  const shortBase = [...base.replace(/^\.+/, "")].slice(0, longestBase).join("").trim();
  return (shortBase || "file") + extension;
}

/** "a.jpg" numbered 2 is "a_2.jpg". */
export function numberedName(name: string, number: number): string {
  const dot = name.lastIndexOf(".");
  return dot > 0 ? `${name.slice(0, dot)}_${number}${name.slice(dot)}` : `${name}_${number}`;
}
