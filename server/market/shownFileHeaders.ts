/** File types that browsers may display. All others are only downloaded, whatever they contain. */
const types: Readonly<Record<string, string>> = {
  png: "image/png",
  jpg: "image/jpeg",
  jpeg: "image/jpeg",
  gif: "image/gif",
  webp: "image/webp",
  svg: "image/svg+xml",
  mp3: "audio/mpeg",
  ogg: "audio/ogg",
  wav: "audio/wav",
  m4a: "audio/mp4",
};

/** Response headers for an uploaded file of the market, which is untrusted. */
export const shownFileHeaders = (name: string) => ({
  "Content-Type": types[name.slice(name.lastIndexOf(".") + 1).toLowerCase()] ?? "application/octet-stream",
  // Prevents scripts in an SVG that is opened directly.
  "Content-Security-Policy": "default-src 'none'; style-src 'unsafe-inline'; sandbox",
});
