import { openMediaStream, stopStream } from "../openMediaStream";
import workletUrl from "./microphoneWorklet?worker&url";

interface Listening {
  /** Samples per second. */
  readonly sampleRate: number;
  onSound(samples: Float32Array): void;
  /** Called when another app takes the microphone, or when it is unplugged. */
  onLost(): void;
}

/** Returns a function that stops listening and releases the microphone. */
export async function listenToMicrophone({ sampleRate, onSound, onLost }: Listening): Promise<() => void> {
  // These filters are for calls, and would remove the ends of words.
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
