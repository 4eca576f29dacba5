import { checkOpened, type EngineUse, type SpeechEngine } from "./SpeechEngine";
import type { Sherpa } from "./sherpa";

/** Detects sentences, and recognizes each one after it has ended. */
export function openSenseVoiceEngine(sherpa: Sherpa, use: EngineUse): SpeechEngine {
  const { manifest, pathOf, onFinal } = use;
  const { sample_rate: sampleRate, provider } = manifest;
  const recognizer = checkOpened(
    new sherpa.OfflineRecognizer(
      {
        featConfig: { sampleRate, featureDim: 80 },
        modelConfig: {
          senseVoice: {
            model: pathOf("model"),
            language: manifest.language,
            useInverseTextNormalization: 1,
          },
          tokens: pathOf("tokens"),
          numThreads: manifest.num_threads,
          provider,
          debug: 0,
        },
        decodingMethod: "greedy_search",
        maxActivePaths: 4,
      },
      sherpa.program,
    ),
  );
  const detector = checkOpened(
    sherpa.createVad(sherpa.program, {
      sileroVad: {
        model: pathOf("vad"),
        threshold: 0.5,
        // In seconds, except for the window, which is in samples.
        minSilenceDuration: 0.5,
        minSpeechDuration: 0.25,
        maxSpeechDuration: 5,
        windowSize: 512,
      },
      tenVad: { model: "" },
      sampleRate,
      numThreads: 1,
      provider,
      debug: 0,
    }),
  );

  function recognize(samples: Float32Array) {
    const stream = recognizer.createStream();
    try {
      stream.acceptWaveform(sampleRate, samples);
      recognizer.decode(stream);
      const text = recognizer.getResult(stream).text.trim();
      if (text) onFinal(text);
    } finally {
      stream.free();
    }
  }
  function drain() {
    while (!detector.isEmpty()) {
      const { samples } = detector.front();
      detector.pop();
      if (samples.length > 0) recognize(samples);
    }
  }
  return {
    addSamples(samples) {
      detector.acceptWaveform(samples);
      drain();
    },
    end() {
      detector.flush();
      drain();
      detector.reset();
    },
  };
}
