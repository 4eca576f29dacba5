/** What may be shown. Anything else is a file to keep, whatever it calls itself. */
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

/** For a file that somebody gave to the market. */
export const shownFileHeaders = (name: string) => ({
  "Content-Type": types[name.slice(name.lastIndexOf(".") + 1).toLowerCase()] ?? "application/octet-stream",
  // An SVG that somebody opens by itself runs nothing.
  "Content-Security-Policy": "default-src 'none'; style-src 'unsafe-inline'; sandbox",
});
