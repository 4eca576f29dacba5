/*
 * Measures the app's job for reordering the fields of a note type against a single UPDATE that
 * swaps them in the text of the notes.
 */
import { AnkiNotetypeRepository } from "../src/core/db/notetypes/AnkiNotetypeRepository";
import { updateNotetype } from "../src/core/db/notetypes/notetypeJobs";
import type { Bench } from "./bench";
import { fixture } from "./fixture";

const { ownNotetype } = fixture;

export const notetypeBenches: readonly Bench[] = [
  {
    // Each run reverts the previous one.
    name: "notetypes: two fields of 20,000 notes are swapped",
    app: async (database) => {
      const before = (await AnkiNotetypeRepository.getNotetypeById(database, ownNotetype))!;
      // `origin` keeps the old position. Reversing two fields gives origins 1 and 0.
      const fields = before.flds.map((field, origin) => ({ field, origin, nameInTemplates: field.name }));
      await database.runJob(updateNotetype, { before, fields: fields.toReversed(), now: Date.now() });
    },
    floor: (connection) => {
      // Character 31 separates the fields: in "eins", separator, "zwei" it is at 5, so the first
      // field is characters 1 to 4.
      const first = "substr(flds, 1, instr(flds, char(31)) - 1)";
      const second = "substr(flds, instr(flds, char(31)) + 1)";
      connection.transaction(() =>
        connection.run(
          `UPDATE notes SET flds = ${second} || char(31) || ${first}, sfld = ${second}, csum = length(flds)
           WHERE mid = ?`,
          [ownNotetype],
        ),
      );
    },
  },
];
