import { mkdirSync, writeFileSync } from "node:fs";
import { createMp3Encoder } from "wasm-media-encoders";

// Generates the sounds of the games: node scripts/makeGameSounds.mjs. All use the notes below in one key, so
// that any of them can follow another.
const folder = "public/sound/game/";
const rate = 44_100;

const turn = 2 * Math.PI;
const saw = (phase) => [1, 2, 3, 4, 5, 6].reduce((sum, part) => sum + Math.sin(phase * part) / part, 0) / 1.8;
let seed = 1;
const noise = () => {
  seed = (seed * 16_807) % 2_147_483_647;
  return seed / 1_073_741_824 - 1;
};

/** The waveform of each instrument, `time` seconds after the start of a note. */
const instruments = {
  /** Wood: short and round. */
  marimba: (time, pitch) =>
    Math.exp(-time * 9) * Math.sin(turn * pitch * time) +
    0.35 * Math.exp(-time * 32) * Math.sin(turn * pitch * 4 * time),
  bell: (time, pitch) =>
    Math.exp(-time * 4.5) * Math.sin(turn * pitch * time) +
    0.4 * Math.exp(-time * 8) * Math.sin(turn * pitch * 2.76 * time) +
    0.15 * Math.exp(-time * 14) * Math.sin(turn * pitch * 5.4 * time),
  brass: (time, pitch) =>
    0.7 *
    Math.min(time * 45, 1) *
    Math.exp(-time * 3.2) *
    saw(turn * pitch * time + 0.05 * Math.sin(turn * 5.5 * time)),
  /** A drum whose pitch falls from a note. */
  drum: (time, pitch) =>
    Math.exp(-time * 13) * Math.sin((turn * pitch * (1 - Math.exp(-time * 28))) / 28 + turn * 62 * time),
  /** A breath of air. The pitch is its length in milliseconds. */
  air: (time, length) => 0.5 * Math.sin(Math.min((time * 1000) / length, 1) * Math.PI) ** 2 * noise(),
};

const steps = { C: 0, D: 2, E: 4, F: 5, G: 7, A: 9, B: 11 };
const pitchOf = (note) => 440 * 2 ** ((steps[note[0]] + 12 * Number(note[1]) - 57) / 12);

/** Notes in sequence, `gap` seconds apart. "C5+E5" is a chord. */
const run = (instrument, notes, { gap = 0.09, at = 0, volume = 1 } = {}) =>
  notes
    .split(" ")
    .flatMap((chord, index) =>
      chord.split("+").map((note) => ({ at: at + index * gap, instrument, pitch: pitchOf(note), volume })),
    );
const drum = (at, volume = 0.9) => [{ at, instrument: "drum", pitch: 400, volume }];
const air = (at, length, volume = 0.5) => [{ at, instrument: "air", pitch: length, volume }];

/** Returns when the wheel has turned by this share, according to the curve of its animation. */
function wheelTime(share) {
  const bezier = (t, one, two) => 3 * (1 - t) ** 2 * t * one + 3 * (1 - t) * t ** 2 * two + t ** 3;
  let t = 0;
  while (bezier(t, 0.86, 1) < share) t += 0.0005;
  return bezier(t, 0.14, 0.16);
}
const wheelSeconds = 2.7;
/** One click for each field that passes the pointer. */
const clicks = Array.from({ length: 36 }, (_, index) => ({
  at: wheelSeconds * wheelTime((index + 0.5) / 36),
  instrument: "marimba",
  pitch: index % 2 ? 1046 : 880,
  volume: 0.25 + 0.5 * (index / 36),
}));

/** The sounds, each with its length in seconds. */
const cues = {
  ui_click: [0.09, run("marimba", "E6", { volume: 0.5 })],
  ui_tab: [0.14, run("marimba", "C6 G6", { gap: 0.04, volume: 0.5 })],
  ui_toast: [0.3, run("marimba", "G5 C6 E6", { gap: 0.05, volume: 0.6 })],
  flip_soft: [0.22, [...air(0, 160, 0.6), ...run("marimba", "C5", { at: 0.09, volume: 0.4 })]],
  sonar_ping: [0.8, run("bell", "A5", { volume: 0.5 })],
  match_chord: [0.7, run("bell", "C5 G5 C6+E6", { gap: 0.08 })],
  match_found: [0.5, run("bell", "G5 C6+E6+G6", { gap: 0.12, volume: 0.7 })],
  countdown_beep: [0.2, run("marimba", "G5", { volume: 0.9 })],
  countdown: [0.24, run("marimba", "C6+G5", { volume: 0.9 })],
  start_fanfare: [0.9, [...drum(0), ...run("brass", "G4 C5 E5+G5+C5", { gap: 0.13 })]],
  go: [0.35, run("bell", "G5+C6 E6", { gap: 0.07, volume: 0.8 })],
  tone_correct: [0.4, run("bell", "G5 C6", { gap: 0.09 })],
  correct: [0.5, run("bell", "E6 G6 C7", { gap: 0.07, volume: 0.6 })],
  tone_wrong: [0.4, run("marimba", "A4 E4", { gap: 0.13 })],
  wrong: [0.4, [...drum(0, 0.5), ...run("marimba", "D4 C4", { gap: 0.14, volume: 0.9 })]],
  opp_turn: [0.35, run("marimba", "E5 C5", { gap: 0.11, volume: 0.7 })],
  buzzer_ready: [0.3, [...drum(0, 0.5), ...run("bell", "C6 C6", { gap: 0.08, volume: 0.8 })]],
  buzzer_hit: [0.35, [...drum(0, 1), ...run("brass", "C5+G5", { volume: 0.9 })]],
  buzz_reopen: [0.35, run("bell", "E5 G5 C6", { gap: 0.06, volume: 0.8 })],
  wheel_spin: [wheelSeconds, clicks],
  wheel_land: [0.6, [...drum(0, 0.7), ...run("bell", "C5+G5+E6", { volume: 0.9 })]],
  item_use: [0.4, [...air(0, 200, 0.4), ...run("bell", "A5 D6", { at: 0.08, volume: 0.7 })]],
  buff: [0.5, run("bell", "C5 D5 E5 G5 A5", { gap: 0.05, volume: 0.7 })],
  win: [0.7, run("bell", "C6 E6 G6 C7", { gap: 0.08, volume: 0.7 })],
  lose: [0.7, run("marimba", "G4 E4 D4 C4", { gap: 0.13, volume: 0.9 })],
  settlement_victory: [
    1.7,
    [
      ...drum(0),
      ...drum(0.48, 0.7),
      ...run("brass", "C5 C5 C5 E5+C5", { gap: 0.16 }),
      ...run("brass", "D5+G4 E5+G4 G5+C5+E5", { at: 0.64, gap: 0.16 }),
      ...run("bell", "C6 E6 G6 C7", { at: 0.98, gap: 0.07, volume: 0.5 }),
    ],
  ],
  settlement_draw: [1.3, run("bell", "C5+G5 D5+A5 C5+G5 C5+E5+C6", { gap: 0.2, volume: 0.8 })],
  settlement_defeat: [
    1.3,
    [...run("marimba", "E5 D5 C5", { gap: 0.2 }), ...run("bell", "A4+C5+E5", { at: 0.62, volume: 0.6 })],
  ],
};

const maxPeak = 0.7;
const fadeSeconds = 0.03;

function samplesOf(seconds, notes) {
  const samples = new Float32Array(Math.round(seconds * rate));
  for (const { at, instrument, pitch, volume } of notes)
    for (let index = Math.round(at * rate), time = 0; index < samples.length; index += 1, time += 1 / rate)
      // Fades in within a few samples, since a jump would click.
      samples[index] += volume * Math.min(time * 700, 1) * instruments[instrument](time, pitch);
  // Limits the volume of chords, while a single soft note stays soft.
  const gain = Math.min(maxPeak / samples.reduce((peak, sample) => Math.max(peak, Math.abs(sample)), 0), 0.6);
  return samples.map((sample, index) => {
    const left = (samples.length - index) / rate;
    return gain * Math.min(left / fadeSeconds, 1) * sample;
  });
}

mkdirSync(folder, { recursive: true });
const encoder = await createMp3Encoder();
for (const [name, [seconds, notes]] of Object.entries(cues)) {
  encoder.configure({ sampleRate: rate, channels: 1, bitrate: 64 });
  // Copied, since the encoder reuses its memory.
  const parts = [encoder.encode([samplesOf(seconds, notes)]).slice(), encoder.finalize().slice()];
  writeFileSync(`${folder}${name}.mp3`, Buffer.concat(parts));
}
