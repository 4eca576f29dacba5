/** The approximate width of a text. Chinese characters are as wide as they are high. */
export function textWidth(text: string, size: number): number {
  let width = 0;
  for (const character of text) width += character > "\u2e7f" ? size : size * 0.58;
  return width;
}
