import { openDeviceFile } from "../src/core/db/device/openDeviceCollection";

/** Opens the collection's file with SQLite alone, and reads one row. */
const connection = await openDeviceFile();
connection.raw.exec("PRAGMA locking_mode = EXCLUSIVE; PRAGMA journal_mode = WAL");
connection.raw.selectValue("SELECT count(*) FROM col");
self.postMessage("open");
