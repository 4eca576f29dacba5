import { closeSync, existsSync, fsyncSync, openSync, readdirSync, renameSync, rmSync } from "node:fs";
import { dirname, join } from "node:path";
import { PGlite, type PGliteOptions } from "@electric-sql/pglite";
import { NodeFS } from "@electric-sql/pglite/nodefs";

/** Returns once the content of a file is on the disk itself, like `fsync`. */
export type Sync = (descriptor: number) => void;

interface FilesOfNode {
  readonly stream_ops: { fsync?(stream: { readonly nfd: number }): number };
  tryFSOperation(action: () => void): void;
}

/** PGlite's files with a working `fsync`. The original does nothing: a power failure would lose commits. */
class DurableFiles extends NodeFS {
  constructor(
    folder: string,
    private readonly sync: Sync,
  ) {
    super(folder);
  }

  override async init(...parameters: Parameters<NodeFS["init"]>) {
    const { emscriptenOpts } = await super.init(...parameters);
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
  // `-F` turns `fsync` off.
  ...PGlite.defaultStartParams.filter((parameter) => parameter !== "-F"),
  // The default method is another system call, which does nothing here either.
  ...["-c", "wal_sync_method=fsync"],
];

function syncPath(path: string, sync: Sync) {
  // Windows can only sync files that are open for writing, and no folders.
  if (process.platform === "win32") return;
  const descriptor = openSync(path, "r");
  try {
    sync(descriptor);
  } finally {
    closeSync(descriptor);
  }
}

/** Opens the embedded database in a folder. Committed data survives a power failure. */
export async function openOnDisk(
  folder: string,
  options: PGliteOptions,
  sync: Sync = fsyncSync,
): Promise<PGlite> {
  if (!existsSync(join(folder, "PG_VERSION"))) await create(folder, sync);
  return PGlite.create({ ...options, startParams, fs: new DurableFiles(folder, sync) });
}

/** Creates the database under a temporary name: after a power failure, a partial one would look complete. */
async function create(folder: string, sync: Sync) {
  const temporary = `${folder}.new`;
  rmSync(temporary, { recursive: true, force: true });
  await (await PGlite.create(temporary)).close();
  for (const name of readdirSync(temporary, { recursive: true }) as string[])
    syncPath(join(temporary, name), sync);
  syncPath(temporary, sync);
  renameSync(temporary, folder);
  syncPath(dirname(folder), sync);
}
