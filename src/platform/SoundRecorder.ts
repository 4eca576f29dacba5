import { openMediaStream, stopStream } from "./openMediaStream";

/** A recording in progress. */
export interface SoundRecording {
  pause(): void;
  resume(): void;
  /** The current volume, from 0 to 1. */
  level(): number;
  /** Ends the recording, releases the microphone, and returns the file. */
  finish(): Promise<File>;
  /** Discards the recording. */
  cancel(): void;
}

/**
 * Starts a recording. The file gets the name and an extension for the browser's format. `onEnd` is called
 * when the recording stops, even if a phone call has taken the microphone.
 */
export type StartRecording = (name: string, onEnd: () => void) => Promise<SoundRecording>;

/** The formats that other apps read best come first. */
const formats = [
  { type: "audio/mp4;codecs=mp4a.40.2", ending: "m4a" },
  { type: "audio/mp4;codecs=opus", ending: "m4a" },
  { type: "audio/mp4", ending: "m4a" },
  { type: "audio/webm;codecs=opus", ending: "weba" },
  { type: "audio/ogg;codecs=opus", ending: "ogg" },
];

export const startDeviceRecording: StartRecording = async (name, onEnd) => {
  // These filters are for calls, and would remove quiet sounds and the ends of words.
  const stream = await openMediaStream("microphone", {
    echoCancellation: false,
    noiseSuppression: false,
    autoGainControl: false,
  });
  const format = formats.find(({ type }) => MediaRecorder.isTypeSupported(type)) ?? {
    type: "",
    ending: "weba",
  };
  const recorder = new MediaRecorder(stream, { mimeType: format.type, audioBitsPerSecond: 128_000 });
  const parts: Blob[] = [];
  recorder.addEventListener("dataavailable", ({ data }) => parts.push(data));
  recorder.addEventListener("stop", onEnd);
  const context = new AudioContext();
  const meter = new AnalyserNode(context, { fftSize: 512 });
  context.createMediaStreamSource(stream).connect(meter);
  const samples = new Float32Array(meter.fftSize);
  const release = () => {
    stopStream(stream);
    void context.close();
  };
  recorder.start();
  return {
    pause: () => recorder.pause(),
    resume: () => recorder.resume(),
    level() {
      meter.getFloatTimeDomainData(samples);
      return samples.reduce((loudest, sample) => Math.max(loudest, Math.abs(sample)), 0);
    },
    async finish() {
      const stopped = new Promise((resolve) => recorder.addEventListener("stop", resolve, { once: true }));
      // A call, or the learner in the browser's own controls, may have ended it already.
      if (recorder.state !== "inactive") {
        recorder.stop();
        await stopped;
      }
      release();
      const type = format.type.split(";")[0]!;
      const file = new File(parts, `${name}.${format.ending}`, { type });
      return import("./cutSound").then(({ cutSound }) => cutSound(file)).catch(() => file);
    },
    cancel() {
      if (recorder.state !== "inactive") recorder.stop();
      release();
    },
  };
};
