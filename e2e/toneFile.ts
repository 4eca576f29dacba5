/** Creates a WAV file that alternates between half a second of a tone and half a second of silence. */
export function toneFile(seconds: number): Buffer {
  const rate = 16_000;
  const samples = Int16Array.from({ length: seconds * rate }, (_, index) =>
    index % rate < rate / 2 ? 12_000 * Math.sin((2 * Math.PI * 440 * index) / rate) : 0,
  );
  const header = Buffer.alloc(44);
  header.write("RIFF", 0);
  header.writeUInt32LE(36 + samples.byteLength, 4);
  header.write("WAVEfmt ", 8);
  for (const [value, at] of [
    [16, 16],
    [rate, 24],
    [2 * rate, 28],
    [samples.byteLength, 40],
  ] as const)
    header.writeUInt32LE(value, at);
  for (const [value, at] of [
    [1, 20],
    [1, 22],
    [2, 32],
    [16, 34],
  ] as const)
    header.writeUInt16LE(value, at);
  header.write("data", 36);
  return Buffer.concat([header, Buffer.from(samples.buffer)]);
}
