import { cpSync, fstatSync, mkdtempSync, readlinkSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, it } from "vitest";
import { openOnDisk } from "./openOnDisk";

// The test finds the names of open files in `/proc`, which only Linux has.
it.runIf(process.platform === "linux")("keeps committed data after a power failure", async () => {
  const place = mkdtempSync(join(tmpdir(), "quorvale-power-"));
  const [written, disk] = [join(place, "written"), join(place, "disk")];
  try {
    const toDisk = (descriptor: number) => {
      const file = readlinkSync(`/proc/self/fd/${descriptor}`);
      if (fstatSync(descriptor).isFile()) cpSync(file, file.replace(written, disk));
    };
    const database = await openOnDisk(written, {}, () => {});
    cpSync(written, disk, { recursive: true });
    await database.close();

    const used = await openOnDisk(written, {}, toDisk);
    await used.exec("CREATE TABLE cards (id integer)");
    await used.exec("INSERT INTO cards SELECT * FROM generate_series(1, 500); CHECKPOINT");
    await used.query("INSERT INTO cards VALUES (501)");

    const afterwards = await openOnDisk(disk, {});
    expect((await afterwards.query("SELECT count(*) FROM cards")).rows).toEqual([{ count: 501 }]);
    await afterwards.close();
    await used.close();
  } finally {
    rmSync(place, { recursive: true });
  }
});
