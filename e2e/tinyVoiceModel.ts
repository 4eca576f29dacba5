import { writeFileSync } from "node:fs";
import { join } from "node:path";

/**
 * Writes speech models of two kilobytes for the real engine, as graphs in the ONNX format. The live one turns
 * each sound after a silence into the next word, "one two three one". The other one recognizes "hello" in
 * every sentence.
 */
export function writeTinyVoiceModel(folder: string, kind: "live" | "sentences") {
  for (const [name, content] of Object.entries(kind === "live" ? liveParts : sentenceParts))
    writeFileSync(join(folder, name), content);
}

const words = ["one", "two", "three"];
/** The first token is silence. */
const tokens = words.length + 1;

type Bytes = Uint8Array;

function number(value: number): Bytes {
  const bytes: number[] = [];
  let left = value;
  do {
    bytes.push((left % 128) + (left >= 128 ? 128 : 0));
    left = Math.floor(left / 128);
  } while (left > 0);
  return Buffer.from(bytes);
}

// Protocol buffers: each member is its number with its type, then a number, or a length with that many bytes.
const whole = (member: number, value: number) => Buffer.concat([number(member * 8), number(value)]);
const part = (member: number, ...content: (Bytes | string)[]) => {
  const bytes = Buffer.concat(content.map((each) => Buffer.from(each as string)));
  return Buffer.concat([number(member * 8 + 2), number(bytes.length), bytes]);
};

const float = 1;
/** The types of the few inputs that are not floats. */
const types: Readonly<Record<string, number>> = { last: 7, sr: 7, x_length: 6, language: 6, text_norm: 6 };

type Shape = readonly (number | string)[];
interface Graph {
  /** Metadata for the engine. */
  about: Record<string, string | number>;
  inputs: Record<string, Shape>;
  outputs: Record<string, Shape>;
  constants: Record<string, { shape: number[]; values: number[] }>;
  steps: Bytes[];
}

function value(member: number, [name, shape]: [string, Shape]): Bytes {
  const dimensions = shape.map((size) => part(1, typeof size === "string" ? part(2, size) : whole(1, size)));
  const type = part(1, whole(1, types[name] ?? float), part(2, ...dimensions));
  return part(member, part(1, name), part(2, type));
}

function step(
  operation: string,
  inputs: string[],
  output: string,
  options: Record<string, number | number[]> = {},
) {
  const attributes = Object.entries(options).map(([name, setting]) =>
    Array.isArray(setting)
      ? part(5, part(1, name), ...setting.map((each) => whole(8, each)), whole(20, 7))
      : part(5, part(1, name), whole(3, setting), whole(20, 2)),
  );
  return part(
    1,
    ...inputs.map((input) => part(1, input)),
    part(2, output),
    part(4, operation),
    ...attributes,
  );
}

function graph({ about, inputs, outputs, constants, steps }: Graph): Bytes {
  const numbers = Object.entries(constants).map(([name, { shape, values }]) =>
    part(
      5,
      ...shape.map((size) => whole(1, size)),
      whole(2, float),
      part(8, name),
      part(9, new Uint8Array(Float32Array.from(values).buffer) as never),
    ),
  );
  const body = [
    ...steps,
    part(2, "tiny"),
    ...numbers,
    ...Object.entries(inputs).map((input) => value(11, input)),
    ...Object.entries(outputs).map((output) => value(12, output)),
  ];
  const metadata = Object.entries(about).map(([key, text]) => part(14, part(1, key), part(2, String(text))));
  return Buffer.concat([whole(1, 8), part(7, ...body), part(8, whole(2, 13)), ...metadata]);
}

const state: Shape = [1, "N", 1];

const listOf = (tokens: readonly string[]) => tokens.map((token, index) => `${token} ${index}\n`).join("");

const liveParts: Record<string, Bytes | string> = {
  // 1 where a sound starts after a silence, in pieces of 80 ms.
  "encoder.onnx": graph({
    about: {
      model_type: "lstm",
      num_encoder_layers: 1,
      T: 8,
      decode_chunk_len: 8,
      rnn_hidden_size: 1,
      d_model: 1,
    },
    inputs: { sound: ["N", 8, 80], before: state, unused: state },
    outputs: { begins: ["N", 1, 1], isLoud: state, stillUnused: state },
    constants: { limit: { shape: [1], values: [0] }, one: { shape: [1], values: [1] } },
    steps: [
      step("ReduceMax", ["sound"], "level", { axes: [1, 2], keepdims: 1 }),
      step("Greater", ["level", "limit"], "isAbove"),
      step("Cast", ["isAbove"], "isLoud", { to: float }),
      step("Sub", ["one", "before"], "wasSilent"),
      step("Mul", ["isLoud", "wasSilent"], "begins"),
      step("Identity", ["unused"], "stillUnused"),
    ],
  }),
  // Returns the word that follows the last one.
  "decoder.onnx": graph({
    about: { vocab_size: tokens, context_size: 1 },
    inputs: { last: ["N", 1] },
    outputs: { next: ["N", tokens] },
    constants: {
      followers: {
        shape: [tokens, tokens],
        values: Array.from({ length: tokens ** 2 }, (_, index) =>
          Number(index % tokens === (Math.floor(index / tokens) % words.length) + 1),
        ),
      },
    },
    steps: [
      step("Gather", ["followers", "last"], "rows"),
      step("ReduceMax", ["rows"], "next", { axes: [1], keepdims: 0 }),
    ],
  }),
  // Emits that word where a sound starts.
  "joiner.onnx": graph({
    about: { joiner_dim: tokens },
    inputs: { begins: ["N", 1], next: ["N", tokens] },
    outputs: { token: ["N", tokens] },
    constants: { silence: { shape: [tokens], values: [0.5, ...words.map(() => 0)] } },
    steps: [step("Mul", ["begins", "next"], "word"), step("Add", ["word", "silence"], "token")],
  }),
  "tokens.txt": listOf(["<blk>", ...words.map((word) => `▁${word}`)]),
};

/** The tokens before the text: language, mood, kind of sound, and how numbers are written. */
const notes = ["<|en|>", "<|NEUTRAL|>", "<|Speech|>", "<|withitn|>"];
const sentenceTokens = ["<blank>", ...notes, "▁hello"];
/** Scores that select this token. */
const choice = (token: string) => sentenceTokens.map((each) => Number(each === token));

const sentenceParts: Record<string, Bytes | string> = {
  // Detects whether somebody speaks.
  "silero_vad.onnx": graph({
    about: {},
    inputs: { input: [1, 576], state: [2, 1, 128], sr: [1] },
    outputs: { output: [1, 1], stateN: [2, 1, 128] },
    constants: { limit: { shape: [1], values: [0.1] } },
    steps: [
      step("ReduceMax", ["input"], "level", { axes: [1], keepdims: 1 }),
      step("Greater", ["level", "limit"], "isLoud"),
      step("Cast", ["isLoud"], "output", { to: float }),
      step("Identity", ["state"], "stateN"),
    ],
  }),
  "model.onnx": graph({
    about: {
      vocab_size: sentenceTokens.length,
      ...{ blank_id: 0, lfr_window_size: 7, lfr_window_shift: 6, normalize_samples: 0 },
      ...{ with_itn: 14, without_itn: 15 },
      ...{ lang_auto: 0, lang_zh: 3, lang_en: 4, lang_yue: 7, lang_ja: 11, lang_ko: 12 },
      neg_mean: Array(560).fill(0).join(),
      inv_stddev: Array(560).fill(1).join(),
    },
    inputs: { x: ["N", "T", 560], x_length: ["N"], language: ["N"], text_norm: ["N"] },
    outputs: { logits: ["N", "L", sentenceTokens.length] },
    constants: {
      zero: { shape: [1], values: [0] },
      hello: { shape: [sentenceTokens.length], values: choice("▁hello") },
      notes: { shape: [1, notes.length, sentenceTokens.length], values: notes.flatMap(choice) },
    },
    steps: [
      step("ReduceMax", ["x"], "levels", { axes: [2], keepdims: 1 }),
      step("Mul", ["levels", "zero"], "nothing"),
      step("Add", ["nothing", "hello"], "words"),
      step("Concat", ["notes", "words"], "logits", { axis: 1 }),
    ],
  }),
  "tokens.txt": listOf(sentenceTokens),
};
