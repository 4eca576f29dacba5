/** A name out of a package or a card may only ever mean a file in the media folder itself. */
export function isPlainFileName(name: string): boolean {
  return name !== "" && name !== "." && name !== ".." && !/[/\\\0]/.test(name);
}
