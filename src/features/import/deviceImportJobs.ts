/*
 * Sets up the import jobs with the device's own storage, and lets the removal of leftovers finish
 * before a package database is opened.
 */
import { deviceMediaStore } from "../../platform/MediaStore";
import { importJobs } from "./importJobs";
import { openOnDevice } from "./read/packageDatabase";
import { finishLeftoverRemoval } from "./removeLeftoverImports";

export const deviceImportJobs = importJobs({
  media: deviceMediaStore(),
  async openDatabase(sqlite, content) {
    await finishLeftoverRemoval();
    return openOnDevice(sqlite, content);
  },
  async freeSpace() {
    // Without a reported quota, space counts as unlimited.
    const { quota = Number.POSITIVE_INFINITY, usage = 0 } = await navigator.storage.estimate();
    return quota - usage;
  },
  now: Date.now,
});
