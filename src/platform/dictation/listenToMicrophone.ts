import { openMediaStream, stopStream } from "../openMediaStream";
import workletUrl from "./microphoneWorklet?worker&url";

interface Listening {
  /** Samples a second. */
  readonly sampleRate: number;
  onSound(samples: Float32Array): void;
  /** Another app has taken the microphone, or somebody has pulled it out. */
  onLost(): void;
}

/** Gives the way to stop, which frees the microphone at once. */
export async function listenToMicrophone({ sampleRate, onSound, onLost }: Listening): Promise<() => void> {
  // What makes calls clear swallows the ends of words.
  const stream = await openMediaStream("microphone", {
    echoCancellation: false,
    noiseSuppression: false,
    autoGainControl: false,
    channelCount: 1,
  });
  const context = new AudioContext({ sampleRate });
  const stop = () => {
    stopStream(stream);
    void context.close();
  };
  try {
    await context.audioWorklet.addModule(workletUrl);
    const node = new AudioWorkletNode(context, "microphone", { numberOfOutputs: 0 });
    node.port.onmessage = ({ data }: MessageEvent<Float32Array>) => onSound(data);
    context.createMediaStreamSource(stream).connect(node);
    for (const track of stream.getTracks()) track.addEventListener("ended", onLost);
    return stop;
  } catch (error) {
    stop();
    throw error;
  }
}
