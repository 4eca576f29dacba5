import { deviceMediaStore } from "../../platform/MediaStore";
import { importJobs } from "./importJobs";
import { openOnDevice } from "./packageDatabase";

export const deviceImportJobs = importJobs({
  media: deviceMediaStore(),
  openDatabase: openOnDevice,
  async freeSpace() {
    const { quota = Number.POSITIVE_INFINITY, usage = 0 } = await navigator.storage.estimate();
    return quota - usage;
  },
  now: Date.now,
});
