import { md5 } from "@noble/hashes/legacy.js";
import { bytesToHex } from "@noble/hashes/utils.js";
import { fetchEngine } from "../../platform/dictation/engineFiles";
import { openVoiceModels } from "../../platform/dictation/openVoiceModels";
import { type SyncFile, type WorkerFileHandle, writeAll } from "../../platform/SyncFile";
import { extractZipToDirectory } from "../import/read/extractZipToDirectory";
import { InstallFailure } from "./InstallFailure";
import type { InstallMessage, InstallRequest } from "./installModel";

/** A worker that downloads, checks and unpacks a voice model without blocking the app. */

const post = (message: InstallMessage) => self.postMessage(message);

const megabyte = 1024 * 1024;
/** Without any data for this long, the connection counts as lost. */
const timeoutMs = 30_000;
/** Attempts without any progress, which take about two minutes with the backoff. */
const maxAttempts = 8;

/** Downloads the package with retries and backoff. Continues a partial file, also from an earlier day. */
async function download({ url }: InstallRequest, file: SyncFile) {
  let failures = 0;
  for (;;) {
    const before = file.getSize();
    try {
      await downloadOnce(url, file);
      return;
    } catch (error) {
      if (error instanceof InstallFailure || (error as Error).name === "QuotaExceededError") throw error;
      failures = file.getSize() > before ? 0 : failures + 1;
      if (failures === maxAttempts) throw new InstallFailure("download", String(error));
      post({ waits: true });
      await new Promise((resolve) => setTimeout(resolve, 1000 * Math.min(2 ** failures, 30)));
    }
  }
}

async function downloadOnce(url: string, file: SyncFile) {
  const silence = new AbortController();
  let timer = setTimeout(() => silence.abort(), timeoutMs);
  try {
    const start = file.getSize();
    const response = await fetch(url, {
      headers: start > 0 ? { Range: `bytes=${start}-` } : {},
      credentials: "omit",
      cache: "no-store",
      signal: silence.signal,
    });
    // Range Not Satisfiable: the file was already complete.
    if (response.status === 416) return;
    if (!response.ok || !response.body) {
      // Server errors may be temporary.
      if (response.status >= 500) throw new Error(`HTTP ${response.status}`);
      throw new InstallFailure("download", `HTTP ${response.status}`);
    }
    let at = response.status === 206 ? start : 0;
    file.truncate(at);
    const length = Number(response.headers.get("content-length"));
    const total = length > 0 ? at + length : 0;
    const reader = response.body.getReader();
    for (;;) {
      const { done, value } = await reader.read();
      if (done) break;
      clearTimeout(timer);
      timer = setTimeout(() => silence.abort(), timeoutMs);
      writeAll(file, value, at);
      at += value.length;
      post({ received: at, total });
    }
    if (at < total) throw new Error("The connection was lost");
  } finally {
    clearTimeout(timer);
  }
}

function digestOf(file: SyncFile): string {
  const digest = md5.create();
  const piece = new Uint8Array(megabyte);
  for (let at = 0; at < file.getSize(); at += piece.length) {
    digest.update(piece.subarray(0, file.read(piece, { at })));
  }
  return bytesToHex(digest.digest());
}

async function install(request: InstallRequest) {
  const { dirName, packageName, md5: expected } = request;
  const root = await openVoiceModels();
  const handle = await root.getFileHandle(packageName, { create: true });
  const file = await (handle as WorkerFileHandle).createSyncAccessHandle();
  let keepsPackage = true;
  try {
    // Without a digest, nothing would detect that the partial file belongs to another package.
    if (!expected) file.truncate(0);
    await download(request, file);
    post({ verifies: true });
    keepsPackage = false;
    if (expected && digestOf(file) !== expected.toLowerCase())
      throw new InstallFailure("corrupted", "The package's digest differs from the one in the catalogue");
    file.flush();
    file.close();
    await root.removeEntry(dirName, { recursive: true }).catch(() => {});
    const folder = await root.getDirectoryHandle(dirName, { create: true });
    try {
      await extractZipToDirectory(await handle.getFile(), folder, { last: "manifest.json" });
      await folder.getFileHandle("manifest.json");
    } catch (error) {
      await root.removeEntry(dirName, { recursive: true });
      if ((error as Error).name === "QuotaExceededError") throw error;
      throw new InstallFailure("corrupted", String(error));
    }
  } finally {
    file.close();
    if (!keepsPackage) await root.removeEntry(packageName);
  }
}

self.addEventListener("message", async ({ data }: MessageEvent<InstallRequest>) => {
  try {
    // Downloaded together, because the model does not work offline without the engine.
    await fetchEngine();
    await install(data);
    post({ done: true });
  } catch (error) {
    const { name } = error as Error;
    const errorKind =
      error instanceof InstallFailure ? error.kind : name === "QuotaExceededError" ? "full" : "download";
    post({ errorKind, message: String(error) });
  }
});
