import { execFileSync } from "node:child_process";
import { createHash } from "node:crypto";
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { BlobReader, TextWriter, ZipReader } from "@zip.js/zip.js";
import { expect, onTestFinished, test } from "vitest";
import { sttModels } from "../../src/core/net/contract/dictation";
import { openTestServer } from "../openTestServer";

test("offers voice models that the operator has added, and resumes a download", async () => {
  const dataFolder = mkdtempSync(join(tmpdir(), "dictation-"));
  onTestFinished(() => rmSync(dataFolder, { recursive: true }));
  const run = (...args: string[]) =>
    execFileSync(process.execPath, ["scripts/dictation.mjs", ...args], {
      env: { ...process.env, DATA_FOLDER: dataFolder },
      stdio: "pipe",
    }).toString();
  const addModel = (name: string, files: string[]) => {
    const folder = join(dataFolder, name);
    mkdirSync(folder);
    for (const file of files) writeFileSync(join(folder, file), `the ${file}`);
    return run("add", folder);
  };
  addModel("sherpa-onnx-sense-voice-zh-en-2024-07-17", ["model.int8.onnx", "silero_vad.onnx", "tokens.txt"]);
  addModel("live-en", ["encoder.onnx", "encoder.int8.onnx", "decoder.onnx", "joiner.onnx", "tokens.txt"]);
  for (const name of ["中文", "英文"])
    addModel(name, ["encoder.onnx", "decoder.onnx", "joiner.onnx", "tokens.txt"]);
  expect(() => addModel("half", ["encoder.onnx", "tokens.txt"])).toThrow(/not a supported model/);

  const server = await openTestServer({ dataFolder });
  const { default_code, items } = (await server.request(sttModels)).data;
  expect(default_code).toBe("sherpa-onnx-sense-voice-zh-en-2024-07-17");
  expect(items).toMatchObject([
    { name: "sense-voice-zh-en", kind: "offline", languages: ["zh", "en"], is_default: 1 },
    { name: "live-en", kind: "streaming", languages: ["en"], is_default: 0 },
    { name: "中文" },
    { name: "英文" },
  ]);

  const { file_url, file_size, file_md5 } = items![1]!;
  const get = async (range?: string) => {
    const response = await server.http.request(file_url!, { headers: range ? { Range: range } : {} });
    return { status: response.status, bytes: Buffer.from(await response.arrayBuffer()) };
  };
  const whole = await get();
  const rest = await get("bytes=100-");
  expect([whole.status, rest.status, (await get(`bytes=${file_size}-`)).status]).toEqual([200, 206, 416]);
  expect(whole.bytes.subarray(100)).toEqual(rest.bytes);
  expect(createHash("md5").update(whole.bytes).digest("hex")).toBe(file_md5);
  const entries = await new ZipReader(new BlobReader(new Blob([whole.bytes]))).getEntries();
  const manifest = entries.find(({ filename }) => filename === "manifest.json");
  if (!manifest || manifest.directory) throw new Error("The package has no manifest");
  expect(JSON.parse(await manifest.getData(new TextWriter()))).toMatchObject({
    files: { encoder: "data/encoder.int8.onnx", tokens: "data/tokens.txt" },
  });

  run("remove", "live-en");
  expect((await server.request(sttModels)).data.items).toHaveLength(3);
  expect((await get()).status).toBe(404);
  expect((await server.http.request("/uploads/dictation/..%2Foperator.secret")).status).toBe(404);
});
