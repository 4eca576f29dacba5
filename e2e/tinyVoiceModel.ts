import { writeFileSync } from "node:fs";
import { join } from "node:path";

/**
 * A voice model of two kilobytes, for the real engine: of each sound after a silence it makes the next word, "one two
 * three one". Its three parts are graphs in the format ONNX, written by hand.
 */
export function writeTinyVoiceModel(folder: string) {
  for (const [name, content] of Object.entries(parts)) writeFileSync(join(folder, name), content);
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

// Protocol buffers: each member is its number with its kind, and then a number, or a length with so many bytes.
const whole = (member: number, value: number) => Buffer.concat([number(member * 8), number(value)]);
const part = (member: number, ...content: (Bytes | string)[]) => {
  const bytes = Buffer.concat(content.map((each) => Buffer.from(each as string)));
  return Buffer.concat([number(member * 8 + 2), number(bytes.length), bytes]);
};

const float = 1;
const integer = 7;

type Shape = readonly (number | "N")[];
interface Graph {
  /** What the engine wants to know about it. */
  about: Record<string, string | number>;
  inputs: Record<string, Shape>;
  outputs: Record<string, Shape>;
  constants: Record<string, { shape: number[]; values: number[] }>;
  steps: Bytes[];
}

function value(member: number, [name, shape]: [string, Shape]): Bytes {
  const dimensions = shape.map((size) => part(1, size === "N" ? part(2, size) : whole(1, size)));
  const type = part(1, whole(1, name === "last" ? integer : float), part(2, ...dimensions));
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
  const notes = Object.entries(about).map(([key, said]) => part(14, part(1, key), part(2, String(said))));
  return Buffer.concat([whole(1, 8), part(7, ...body), part(8, whole(2, 13)), ...notes]);
}

const state: Shape = [1, "N", 1];

const parts: Record<string, Bytes | string> = {
  // 1 where it is loud and was silent before, in pieces of 80 ms.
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
  // Which word follows the last one.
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
  // That word, where a sound begins.
  "joiner.onnx": graph({
    about: { joiner_dim: tokens },
    inputs: { begins: ["N", 1], next: ["N", tokens] },
    outputs: { token: ["N", tokens] },
    constants: { silence: { shape: [tokens], values: [0.5, ...words.map(() => 0)] } },
    steps: [step("Mul", ["begins", "next"], "word"), step("Add", ["word", "silence"], "token")],
  }),
  "tokens.txt": ["<blk>", ...words.map((word) => `▁${word}`)]
    .map((token, index) => `${token} ${index}\n`)
    .join(""),
};
