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
 * The sound from `start` to `end`, in seconds, or all of it, in the same format. Also a whole recording gains by it: only
 * now does the file say how long it is, which players need to move about in it.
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
  if (!create) throw new Error(`No way to write ${inputFormat.name}`);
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
