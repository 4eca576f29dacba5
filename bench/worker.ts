import { collectionJobs } from "../src/app/collectionJobs";
import { serveDatabase } from "../src/core/db/device/serveDatabase";
import type { DatabaseJob } from "../src/core/db/engine/DatabaseServer";
import { type Bench, fillFixture, runFloor, runUndo } from "./bench";
import { benches } from "./benches";
import { fillCollection } from "./fixture";

function benchOf(input: unknown): Bench {
  const { name } = input as { name: string };
  return benches.find((bench) => bench.name === name) as Bench;
}

const jobs: Record<string, DatabaseJob> = {
  [fillFixture.name]: (input, { write }) =>
    write((connection) => fillCollection(connection, (input as { now: number }).now)),

  [runFloor.name]: (input, { read }) =>
    read(async (connection) => {
      const start = performance.now();
      await benchOf(input).floor(connection);
      return performance.now() - start;
    }),

  [runUndo.name]: (input, { read }) =>
    read((connection) => void connection.raw.exec(benchOf(input).undo ?? "")),
};

serveDatabase({ ...collectionJobs, ...jobs });
