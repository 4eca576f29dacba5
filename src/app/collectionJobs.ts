import type { DatabaseJob } from "../core/db/DatabaseServer";
import { importJobs } from "../features/import/importJobs";
import { openOnDevice } from "../features/import/packageDatabase";
import { deviceMediaStore } from "../platform/MediaStore";

/** The long work of the features that runs beside the collection, on this device. */
export const collectionJobs: Readonly<Record<string, DatabaseJob>> = {
  ...importJobs({
    media: deviceMediaStore(),
    openDatabase: openOnDevice,
    async freeSpace() {
      const { quota = Number.POSITIVE_INFINITY, usage = 0 } = await navigator.storage.estimate();
      return quota - usage;
    },
    now: Date.now,
  }),
};
