import type { JobKey } from "../engine/AppDatabase";
import { databaseJob } from "../engine/DatabaseServer";
import type { AnkiNotetype } from "./AnkiNotetype";
import { AnkiNotetypeRepository, type NotetypeEdit } from "./AnkiNotetypeRepository";

/** Updates a note type and its notes, which may be many. The progress is a number from 0 to 1. */
export const updateNotetype: JobKey<NotetypeEdit & { now: number }, AnkiNotetype, number> = {
  name: "updateNotetype",
};

export const notetypeJobs = databaseJob(updateNotetype, (edit, { write, report }) =>
  write((connection) => AnkiNotetypeRepository.updateNotetype(connection, edit, report)),
);
