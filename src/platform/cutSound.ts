import {
  ADTS,
  AdtsOutputFormat,
  BlobSource,
  BufferTarget,
  Conversion,
  FLAC,
  FlacOutputFormat,
  Input,
  type InputFormat,
  MATROSKA,
  MP3,
  MP4,
  Mp3OutputFormat,
  Mp4OutputFormat,
  OGG,
  OggOutputFormat,
  Output,
  type OutputFormat,
  QTFF,
  WAVE,
  WavOutputFormat,
  WEBM,
  WebMOutputFormat,
} from "mediabunny";

/**
 * Cuts a sound to `range`, in seconds, and keeps its format. Without a range, the file is only rewritten. New
 * recordings need that, since they do not contain their length, which players use for seeking.
 */
export async function cutSound(file: File, range?: { start: number; end: number }): Promise<File> {
  const outputs: readonly [InputFormat, () => OutputFormat][] = [
    [MP4, () => new Mp4OutputFormat()],
    [QTFF, () => new Mp4OutputFormat()],
    [WEBM, () => new WebMOutputFormat()],
    [MATROSKA, () => new WebMOutputFormat()],
    [OGG, () => new OggOutputFormat()],
    [MP3, () => new Mp3OutputFormat()],
    [WAVE, () => new WavOutputFormat()],
    [FLAC, () => new FlacOutputFormat()],
    [ADTS, () => new AdtsOutputFormat()],
  ];
  const input = new Input({
    source: new BlobSource(file),
    formats: outputs.map(([format]) => format),
  });
  const inputFormat = await input.getFormat();
  const create = outputs.find(([format]) => format === inputFormat)?.[1];
  if (!create) throw new Error(`Files of the type ${inputFormat.name} cannot be written`);
  const output = new Output({ format: create(), target: new BufferTarget() });
  const conversion = await Conversion.init({
    input,
    output,
    trim: range,
    video: { discard: true },
    showWarnings: false,
  });
  await conversion.execute();
  return new File([output.target.buffer!], file.name, { type: file.type });
}
