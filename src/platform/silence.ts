const rate = 8000;

/** A silent WAV file, with one byte per sample. */
export function silence(milliseconds: number): Blob {
  const length = Math.round((rate * milliseconds) / 1000);
  const file = new Uint8Array(44 + length).fill(128, 44);
  const view = new DataView(file.buffer);
  for (const [word, at] of [
    ["RIFF", 0],
    ["WAVEfmt ", 8],
    ["data", 36],
  ] as const)
    file.set(new TextEncoder().encode(word), at);
  for (const [value, at] of [
    [36 + length, 4],
    [16, 16],
    [rate, 24],
    [rate, 28],
    [length, 40],
  ] as const)
    view.setUint32(at, value, true);
  for (const [value, at] of [
    [1, 20],
    [1, 22],
    [1, 32],
    [8, 34],
  ] as const)
    view.setUint16(at, value, true);
  return new Blob([file], { type: "audio/wav" });
}
