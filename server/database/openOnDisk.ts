import { closeSync, existsSync, fsyncSync, openSync, readdirSync, renameSync, rmSync } from "node:fs";
import { dirname, join } from "node:path";
import { PGlite, type PGliteOptions } from "@electric-sql/pglite";
import { NodeFS } from "@electric-sql/pglite/nodefs";

/** Waits until what was written to a file is on the disk itself. */
export type Sync = (descriptor: number) => void;

interface FilesOfNode {
  readonly stream_ops: { fsync?(stream: { readonly nfd: number }): number };
  tryFSOperation(action: () => void): void;
}

/** PGlite's way to a folder, whose own `fsync` does nothing: a power cut would take what was long acknowledged. */
class LastingFiles extends NodeFS {
  constructor(
    folder: string,
    private readonly sync: Sync,
  ) {
    super(folder);
  }

  override async init(...given: Parameters<NodeFS["init"]>) {
    const { emscriptenOpts } = await super.init(...given);
    const useSync = ({ NODEFS: files }: { NODEFS: FilesOfNode }) => {
      files.stream_ops.fsync = ({ nfd }) => {
        files.tryFSOperation(() => this.sync(nfd));
        return 0;
      };
    };
    const preRun = [...(emscriptenOpts.preRun as []), useSync] as unknown as typeof emscriptenOpts.preRun;
    return { emscriptenOpts: { ...emscriptenOpts, preRun } };
  }
}

const startParams = [
  // This one turns `fsync` off.
  ...PGlite.defaultStartParams.filter((parameter) => parameter !== "-F"),
  // The usual way is another call, which does nothing here either.
  ...["-c", "wal_sync_method=fsync"],
];

function syncPath(path: string, sync: Sync) {
  // Windows does so only for files that are open for writing, and never for folders.
  if (process.platform === "win32") return;
  const descriptor = openSync(path, "r");
  try {
    sync(descriptor);
  } finally {
    closeSync(descriptor);
  }
}

/** Opens the database in a folder. What it has acknowledged outlives a power cut. */
export async function openOnDisk(
  folder: string,
  options: PGliteOptions,
  sync: Sync = fsyncSync,
): Promise<PGlite> {
  if (!existsSync(join(folder, "PG_VERSION"))) await make(folder, sync);
  return PGlite.create({ ...options, startParams, fs: new LastingFiles(folder, sync) });
}

/** Aside first: of one that was only half made when the power went, nobody could tell. */
async function make(folder: string, sync: Sync) {
  const aside = `${folder}.new`;
  rmSync(aside, { recursive: true, force: true });
  await (await PGlite.create(aside)).close();
  for (const name of readdirSync(aside, { recursive: true }) as string[]) syncPath(join(aside, name), sync);
  syncPath(aside, sync);
  renameSync(aside, folder);
  syncPath(dirname(folder), sync);
}
