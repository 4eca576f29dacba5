import { createHash } from "node:crypto";
import {
  createReadStream,
  createWriteStream,
  existsSync,
  openAsBlob,
  readdirSync,
  readFileSync,
} from "node:fs";
import { chown, mkdir, rename, rm, stat, writeFile } from "node:fs/promises";
import { basename, join, resolve } from "node:path";
import { Writable } from "node:stream";
import { BlobReader, TextReader, ZipWriter } from "@zip.js/zip.js";
import { fail, readCommand } from "./askServer.mjs";

// For operators: speech models that phones can download for dictation without a network.
const help = `npm run dictation list
npm run dictation add FOLDER                        (an unpacked model for sherpa-onnx)
npm run dictation add FOLDER "A name for it" zh,en
npm run dictation remove CODE

Two kinds of models are supported. Streaming transducers have an encoder, a decoder and a joiner. SenseVoice has one
model file, and also needs silero_vad.onnx. Both need tokens.txt. The app recommends the model that was added first.`;

const command = readCommand(help, {
  list: [],
  add: ["folder", "name?", "languages?"],
  remove: ["code"],
});

/** Each model is a zip package, with a JSON file beside it for the server's catalogue. */
const dataFolder = process.env.DATA_FOLDER || "data";
const store = join(dataFolder, "dictation");
const readModel = (name) => JSON.parse(readFileSync(join(store, name), "utf8"));
const listModels = () =>
  existsSync(store)
    ? readdirSync(store)
        .filter((name) => name.endsWith(".json"))
        .map(readModel)
        .sort((a, b) => a.sort_order - b.sort_order)
    : [];

/** Returns the manifest of a model, or `undefined` if files are missing. */
function describe(names) {
  const pick = (start) => {
    const fitting = names.filter((name) => name.startsWith(start) && name.endsWith(".onnx"));
    // Quantized models are as good, and take a quarter of the space.
    return fitting.find((name) => name.includes("int8")) ?? fitting[0];
  };
  const tokens = names.find((name) => name === "tokens.txt");
  const [streaming, whole] = [
    // The model file itself contains its type.
    { engine: "streaming_transducer", model_type: "", roles: ["encoder", "decoder", "joiner"] },
    { engine: "offline_sensevoice", language: "auto", roles: ["model", "vad"] },
  ].map(({ roles, ...manifest }) => {
    const files = roles.map((role) => [role, pick(role === "vad" ? "silero_vad" : role)]);
    return { ...manifest, files: Object.fromEntries([...files, ["tokens", tokens]]) };
  });
  return [streaming, whole].find(({ files }) => Object.values(files).every(Boolean));
}

async function digestOf(file) {
  const digest = createHash("md5");
  for await (const piece of createReadStream(file)) digest.update(piece);
  return digest.digest("hex");
}

/**
 * The code is part of URLs. A name in other letters would lose all of them, and the next such model would
 * replace it. So it gets a digest.
 */
function codeOf(folder) {
  const plain = folder.replace(/[^\w.-]/g, "_");
  if (/^[ -~]*$/.test(folder)) return plain;
  const digest = createHash("md5").update(folder).digest("hex").slice(0, 8);
  return `${plain.replace(/_+/g, "_").replace(/^_|_$/g, "") || "model"}-${digest}`;
}

const codes = ["zh", "en", "yue", "ja", "ko", "fr", "de", "es", "ru", "ar", "it", "pt", "th", "vi", "id"];

async function add({ folder, name, languages }) {
  const source = resolve(folder);
  if (!existsSync(source)) fail(`The folder "${folder}" does not exist`);
  const manifest = describe(readdirSync(source)) ?? fail(`"${folder}" is not a supported model.\n\n${help}`);
  const title = basename(source);
  const code = codeOf(title);
  await mkdir(store, { recursive: true });

  // Written to a temporary file first, since phones may be downloading the current one.
  const temporary = join(store, `${code}.new`);
  const zip = new ZipWriter(Writable.toWeb(createWriteStream(temporary)));
  const files = Object.entries(manifest.files).map(([role, file]) => [role, `data/${file}`]);
  await zip.add(
    "manifest.json",
    new TextReader(JSON.stringify({ ...manifest, files: Object.fromEntries(files) })),
  );
  for (const file of Object.values(manifest.files)) {
    await zip.add(`data/${file}`, new BlobReader(await openAsBlob(join(source, file))));
  }
  await zip.close();
  const md5 = await digestOf(temporary);
  const model = {
    model_code: code,
    name: name ?? title.replace(/^sherpa-onnx-/, "").replace(/-\d{4}-\d\d-\d\d$/, ""),
    kind: manifest.engine === "offline_sensevoice" ? "offline" : "streaming",
    languages: languages?.split(/\s*[,，]\s*/) ?? code.split("-").filter((part) => codes.includes(part)),
    version: md5.slice(0, 8),
    file_size: (await stat(temporary)).size,
    file_md5: md5,
    sort_order: listModels().find(({ model_code }) => model_code === code)?.sort_order ?? Date.now(),
  };
  await rename(temporary, join(store, `${code}.zip`));
  await writeFile(join(store, `${code}.json`), JSON.stringify(model, null, 2));
  if (process.getuid?.() !== 0) return;
  // Otherwise, the server's user could neither change this model nor add others.
  const { uid, gid } = await stat(dataFolder);
  for (const path of [store, join(store, `${code}.zip`), join(store, `${code}.json`)])
    await chown(path, uid, gid);
}

if (command.do === "add") await add(command);
if (command.do === "remove") {
  if (!listModels().some(({ model_code }) => model_code === command.code))
    fail(`There is no model "${command.code}"`);
  for (const end of ["json", "zip"]) await rm(join(store, `${command.code}.${end}`), { force: true });
}
for (const { model_code, name, languages, file_size } of listModels())
  console.log(`${model_code}  "${name}"  ${languages.join(", ")}  ${Math.ceil(file_size / 1e6)} MB`);
