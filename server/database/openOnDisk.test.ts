import { cpSync, fstatSync, mkdtempSync, readlinkSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, it } from "vitest";
import { openOnDisk } from "./openOnDisk";

// The test finds the names of open files in `/proc`, which only Linux has.
it.runIf(process.platform === "linux")("keeps committed data after a power failure", async () => {
  const parent = mkdtempSync(join(tmpdir(), "quorvale-power-"));
  // What a power failure leaves: only the synced files, as they were then.
  const [folder, disk] = [join(parent, "folder"), join(parent, "disk")];
  try {
    const copyToDisk = (descriptor: number) => {
      const file = readlinkSync(`/proc/self/fd/${descriptor}`);
      if (fstatSync(descriptor).isFile()) cpSync(file, file.replace(folder, disk));
    };
    const database = await openOnDisk(folder, {}, () => {});
    cpSync(folder, disk, { recursive: true });
    await database.close();

    const running = await openOnDisk(folder, {}, copyToDisk);
    await running.exec("CREATE TABLE cards (id integer)");
    await running.exec("INSERT INTO cards SELECT * FROM generate_series(1, 500); CHECKPOINT");
    await running.query("INSERT INTO cards VALUES (501)");

    const recovered = await openOnDisk(disk, {});
    expect((await recovered.query("SELECT count(*) FROM cards")).rows).toEqual([{ count: 501 }]);
    await recovered.close();
    await running.close();
  } finally {
    rmSync(parent, { recursive: true });
  }
});
