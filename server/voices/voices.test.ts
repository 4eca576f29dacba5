import { mkdtempSync, rmSync } from "node:fs";
import { readdir, utimes } from "node:fs/promises";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { deflateSync } from "node:zlib";
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from "vitest";
import { login, register } from "../../src/core/net/contract/account";
import { apiCodes } from "../../src/core/net/contract/endpoint";
import {
  maxSpeechLength,
  speechVoices,
  synthesizeSpeech,
  usualVoice,
} from "../../src/core/net/contract/voices";
import { openTestServer, type TestServer } from "../openTestServer";
import { readSettings, type Settings } from "../settings/settings";
import { espeakVoices } from "./espeakVoices";
import { SpeechCache } from "./SpeechCache";
import { SpeechWorker } from "./SpeechWorker";

let dataFolder: string;
beforeEach(() => {
  dataFolder = mkdtempSync(join(tmpdir(), "speech-"));
});
afterEach(() => rmSync(dataFolder, { recursive: true, force: true }));

const open = (settings: Partial<Settings> = {}) => openTestServer({ dataFolder, ...settings });

async function fetchSound({ http }: TestServer, address: string | null | undefined) {
  const response = await http.request(address!);
  return { type: response.headers.get("content-type"), sound: Buffer.from(await response.arrayBuffer()) };
}

/** Silence compresses to almost nothing, and a voice does not. */
const isHeard = (mp3: Buffer) => deflateSync(mp3).length > Math.max(1000, mp3.length / 2);

describe("the server's own voices", () => {
  test("read both languages, whichever voice is requested", async () => {
    const server = await open();
    const texts = ["学习使人进步。", "Practice makes perfect."];
    const addresses = new Map<string, Set<string>>();
    for (const text of texts) {
      for (const voice of [usualVoice, "en-US-female", "somebody else's"]) {
        const { code, data } = await server.request(synthesizeSpeech, { text, voice, speed: 1 });
        expect(code).toBe(apiCodes.ok);
        const { type, sound } = await fetchSound(server, data.audio_url);
        expect(type).toBe("audio/mpeg");
        expect(isHeard(sound)).toBe(true);
        addresses.set(text, (addresses.get(text) ?? new Set()).add(data.audio_url!));
      }
    }
    // Only one of the requested voices can read each text, so it replaces the others.
    expect([...addresses.values()].map(({ size }) => size)).toEqual([1, 1]);
  });

  test("have sample texts, and each of them sounds different", async () => {
    const server = await open();
    const { items } = (await server.request(speechVoices)).data!;
    const sounds = new Set<string>();
    for (const { vcn, sample_text } of items!) {
      const { data } = await server.request(synthesizeSpeech, { text: sample_text!, voice: vcn! });
      sounds.add((await fetchSound(server, data.audio_url)).sound.toString("latin1"));
    }
    expect(items!.length).toBeGreaterThan(3);
    // Phones prefer their own voices to robotic ones.
    expect(items!.every(({ is_robotic }) => is_robotic === 1)).toBe(true);
    expect(sounds.size).toBe(items!.length);
  });

  test("read commands of eSpeak as text", async () => {
    const server = await open();
    const soundOf = async (text: string) =>
      (await fetchSound(server, (await server.request(synthesizeSpeech, { text })).data.audio_url)).sound;
    // In eSpeak's phonetic alphabet, this would be "hello".
    expect(await soundOf("[[h@l'oU]]")).not.toEqual(await soundOf("hello"));
    expect(isHeard(await soundOf("--version"))).toBe(true);
  });
});

test.each([
  ["abandon 的意思是放弃", "zh-CN-male", ["en-us abandon", "cmn 的意思是放弃"]],
  ["le chat 猫", "fr-FR-female", ["fr-fr le chat", "cmn 猫"]],
  ["第3课: Lesson 3", "en-GB-male", ["cmn 第三课:", "en-gb-x-rp Lesson 3"]],
  ["你好 nǐ hǎo", "en-GB-male", ["cmn 你好", "cmn-latn-pinyin ni3 hao3"]],
  ["사과 <b>", "en-US-female", ["ko 사과 &lt;", "en-us b>"]],
])("reads each part of “%s” with a voice that can", async (text, voice, parts) => {
  const worker = new SpeechWorker();
  const speak = vi.spyOn(worker, "speak").mockResolvedValue(new Uint8Array());
  const voices = espeakVoices(worker);
  await voices.speak(text, voices.voiceFor(text, voice), 1);
  const { markup } = speak.mock.calls[0]![0];
  const spokenParts = Array.from(
    markup.matchAll(/lang="(.+?)".*?<prosody.*?>(.*?)<\/prosody/g),
    ([, lang, part]) => `${lang} ${part}`.trim(),
  );
  expect(spokenParts).toEqual(parts);
});

test("synthesizes the same request once", async () => {
  const speak = vi.spyOn(SpeechWorker.prototype, "speak");
  onTestFinished(() => speak.mockRestore());
  const request = { text: "Once is enough", voice: "en-GB-male", speed: 0.8 };
  const server = await open();
  const both = await Promise.all([
    server.request(synthesizeSpeech, request),
    server.request(synthesizeSpeech, request),
  ]);
  const afterRestart = await (await open()).request(synthesizeSpeech, request);
  expect(both.map(({ data }) => data)).toEqual([afterRestart.data, afterRestart.data]);
  expect(speak).toHaveBeenCalledTimes(1);
  expect(await readdir(join(dataFolder, "speech"))).toEqual([afterRestart.data.audio_hash]);
  await server.request(synthesizeSpeech, { ...request, speed: 1.2 });
  expect(speak).toHaveBeenCalledTimes(2);
});

test("refuses texts that are too long, too many or without words", async () => {
  const server = await open();
  const anna = { username: "anna", password: "secret1" };
  const phone = { device_id: "1", device_name: "1", os_type: "android" };
  await server.request(register, { ...anna, ...phone, re_password: anna.password });
  const { accessToken: as } = (await server.request(login, anna)).data;
  const say = async (text: string, login = { as }) =>
    (await server.request(synthesizeSpeech, { text }, login)).code;
  expect(await say("a".repeat(maxSpeechLength + 1))).toBe(apiCodes.tooLarge);
  for (const text of ["……", "日本のねこ", "Привет"]) expect(await say(text)).toBe(apiCodes.badRequest);
  const codes = await Promise.all(Array.from({ length: 12 }, (_, index) => say(`Number ${index}`)));
  expect(codes.filter((code) => code === apiCodes.ok)).toHaveLength(8);
  expect(codes.filter((code) => code === apiCodes.tooMany)).toHaveLength(4);
  expect(await say("And now there is time again")).toBe(apiCodes.ok);
  // Requests of guests may come from a whole class.
  const guests = Array.from({ length: 12 }, (_, index) => say(`Guest ${index}`, { as: "" }));
  expect(new Set(await Promise.all(guests))).toEqual(new Set([apiCodes.ok]));
});

test("replaces a thread that hangs or fails", async () => {
  const script = `
    import { parentPort } from "node:worker_threads";
    parentPort.on("message", ({ markup }) => {
      if (markup === "hang") for (;;);
      if (markup === "fail") throw new Error("failed");
      parentPort.postMessage(markup);
    });`;
  const worker = new SpeechWorker(new URL(`data:text/javascript,${encodeURIComponent(script)}`), 1000);
  const sounds = ["one", "hang", "two", "fail", "three"].map((markup) =>
    worker.speak({ markup, wordsPerMinute: 160 }).catch(() => "nothing"),
  );
  expect(await Promise.all(sounds)).toEqual(["one", "nothing", "two", "nothing", "three"]);
});

test("deletes the least recently used file", async () => {
  const cache = new SpeechCache(dataFolder, 1000);
  const names = ["a", "b", "c", "d"].map((letter) => letter.repeat(64));
  for (const [index, name] of names.slice(0, 3).entries()) {
    await cache.keep(name, Buffer.alloc(300, 1));
    await utimes(join(dataFolder, name), index, index);
  }
  expect(await cache.has(names[0]!)).toBe(true);
  await cache.keep(names[3]!, Buffer.alloc(300, 1));
  expect(await readdir(dataFolder)).toEqual([names[0], names[2], names[3]]);
  expect(await cache.read(`../${names[0]}`)).toBeUndefined();
});

test("uses the voices of an external service", async () => {
  const logged = vi.spyOn(console, "error").mockImplementation(() => {});
  const requests: unknown[] = [];
  const answers = [
    { status: 200, body: "ID3 and a sound" },
    { status: 200, body: "<html>Please log in</html>" },
    { status: 401, body: "Wrong key: very-secret" },
  ];
  const service = createServer(async (request, response) => {
    const chunks = await request.toArray();
    requests.push([request.url, request.headers.authorization, JSON.parse(Buffer.concat(chunks).toString())]);
    const { status, body } = answers.shift()!;
    response.writeHead(status).end(body);
  });
  await new Promise<void>((listening) => service.listen(0, "127.0.0.1", listening));
  onTestFinished(() => {
    logged.mockRestore();
    service.close();
  });
  const { port } = service.address() as AddressInfo;
  const { speechService } = readSettings({
    SPEECH_URL: `http://127.0.0.1:${port}/v1/audio/speech`,
    SPEECH_KEY: "very-secret",
    SPEECH_VOICES: "nova, en-GB-Sonia",
  });
  const server = await open({ speechService });

  const { items } = (await server.request(speechVoices)).data!;
  expect(items!.some(({ is_robotic }) => is_robotic)).toBe(false);
  expect(items!.map(({ vcn, is_default }) => [vcn, is_default])).toEqual([
    ["nova", 1],
    ["en-GB-Sonia", 0],
  ]);
  const { data } = await server.request(synthesizeSpeech, { text: "Hi", voice: usualVoice, speed: 1.5 });
  expect(await fetchSound(server, data.audio_url)).toEqual({
    type: "audio/mpeg",
    sound: Buffer.from("ID3 and a sound"),
  });
  expect(requests).toEqual([
    [
      "/v1/audio/speech",
      "Bearer very-secret",
      { model: "tts-1", input: "Hi", voice: "nova", speed: 1.5, response_format: "mp3" },
    ],
  ]);

  // Only sound files are cached, and the log does not contain the key.
  for (const text of ["a login page", "a wrong key"]) {
    expect((await server.request(synthesizeSpeech, { text })).code).toBe(apiCodes.notReady);
  }
  expect((await readdir(join(dataFolder, "speech"))).length).toBe(1);
  expect(logged).toHaveBeenCalledTimes(2);
  expect(JSON.stringify(logged.mock.calls)).not.toContain("very-secret");
});
