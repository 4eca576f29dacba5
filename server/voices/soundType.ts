const types = [
  { type: "audio/mpeg", start: /^(ID3|\xff[\xe2-\xff])/ },
  { type: "audio/wav", start: /^RIFF[\s\S]{4}WAVE/ },
  { type: "audio/ogg", start: /^OggS/ },
  { type: "audio/flac", start: /^fLaC/ },
] as const;

/** Detects the type of a sound file by its first bytes. `undefined` if it is none. */
export function soundType(content: Uint8Array): string | undefined {
  const start = Buffer.from(content.subarray(0, 12)).toString("latin1");
  return types.find((each) => each.start.test(start))?.type;
}
