import { checkOpened, type EngineUse, type SpeechEngine } from "./SpeechEngine";
import type { Sherpa } from "./sherpa";

/** In seconds. The last word is only recognized if something follows it. */
const silenceAtEnd = 0.6;

/** Recognizes text while the learner speaks. */
export function openStreamingEngine(sherpa: Sherpa, use: EngineUse): SpeechEngine {
  const { manifest, pathOf, onPartial, onFinal } = use;
  const { sample_rate: sampleRate } = manifest;
  const recognizer = checkOpened(
    sherpa.createOnlineRecognizer(sherpa.program, {
      featConfig: { sampleRate, featureDim: 80 },
      modelConfig: {
        transducer: { encoder: pathOf("encoder"), decoder: pathOf("decoder"), joiner: pathOf("joiner") },
        tokens: pathOf("tokens"),
        numThreads: manifest.num_threads,
        provider: manifest.provider,
        modelType: manifest.model_type,
        debug: 0,
      },
      decodingMethod: "greedy_search",
      maxActivePaths: 4,
      enableEndpoint: 1,
      // In seconds: silence before any speech, silence after speech, and the maximum length of a sentence.
      rule1MinTrailingSilence: 2.4,
      rule2MinTrailingSilence: 1.2,
      rule3MinUtteranceLength: 20,
    }),
  );
  let stream = recognizer.createStream();
  let lastPartial = "";

  function decode(): string {
    while (recognizer.isReady(stream)) recognizer.decode(stream);
    return recognizer.getResult(stream).text.trim();
  }

  return {
    addSamples(samples) {
      stream.acceptWaveform(sampleRate, samples);
      const text = decode();
      if (recognizer.isEndpoint(stream)) {
        if (text) onFinal(text);
        lastPartial = "";
        recognizer.reset(stream);
      } else if (text !== lastPartial) {
        lastPartial = text;
        if (text) onPartial(text);
      }
    },
    end() {
      stream.acceptWaveform(sampleRate, new Float32Array(silenceAtEnd * sampleRate));
      stream.inputFinished();
      const text = decode();
      if (text) onFinal(text);
      lastPartial = "";
      // A stream accepts no samples after its input has finished.
      stream.free();
      stream = recognizer.createStream();
    },
  };
}
