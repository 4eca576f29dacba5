import { type AttemptTables, isTooOften } from "../frame/attempts";
import type { Ground } from "../frame/Subject";
import { serverLog } from "../frame/serverLog";
import { showAlive } from "../frame/showAlive";
import type { Chunk } from "./Chunk";
import { DocumentReader, type ReadingFile } from "./DocumentReader";
import type { FaultKind } from "./faults";
import type { DocumentTables } from "./tables";

/** Of a network: hundreds of textbooks. A stranger with many accounts would fill the disk within an hour. */
const mostChunks = { network: 200_000, each: "day" } as const;

/** The documents that this process reads, or will read soon. Their chunks are stored as they come. */
export class Readings {
  private readonly reader = new DocumentReader();
  private readonly own = new Map<number, AbortController>();

  constructor(private readonly ground: Ground<DocumentTables & AttemptTables>) {}

  /** In bytes: each waits with its file in memory. */
  get waiting(): number {
    return this.reader.waiting;
  }

  /** Goes on until the document is read or deleted, whoever follows. */
  async read(id: number, file: ReadingFile): Promise<void> {
    const controller = new AbortController();
    this.own.set(id, controller);
    const stopShowing = showAlive(() => this.showReader(id), { giveUp: () => controller.abort() });
    let count = 0;
    const onChunks = async (chunks: readonly Chunk[]) => {
      await this.countChunks(chunks.length);
      await this.store(id, chunks, count);
      count += chunks.length;
    };
    let fault: FaultKind | undefined;
    try {
      fault = await this.reader.read(file, { signal: controller.signal, onChunks });
      if (!fault && count === 0) fault = "empty";
    } catch (error) {
      // It may have been deleted meanwhile.
      if (!controller.signal.aborted) serverLog.error("A document could not be stored", error);
      fault = "lost";
    }
    stopShowing();
    this.own.delete(id);
    await this.end(id, fault);
  }

  /** Also for one that another process has left unfinished. */
  async end(id: number, fault: FaultKind | undefined): Promise<void> {
    await this.ground.database
      .updateTable("documents")
      .set({ status: fault ? "failed" : "parsed", fault: fault ?? null })
      .where("id", "=", id)
      .where("status", "=", "parsing")
      .execute();
  }

  cancel(id: number) {
    this.own.get(id)?.abort();
  }

  stop() {
    for (const controller of this.own.values()) controller.abort();
  }

  /** Says whether they are too many, with those that are deleted already: their room is free only after the night. */
  countChunks(more = 0): Promise<boolean> {
    const { database, now } = this.ground;
    return isTooOften("chunks", { database, now: now(), most: mostChunks, amount: more });
  }

  private async store(id: number, chunks: readonly Chunk[], first: number) {
    await this.ground.database
      .insertInto("document_chunks")
      .values(
        chunks.map(({ pageStart, pageEnd, pruned, ...chunk }, at) => ({
          ...chunk,
          document_id: id,
          index: first + at,
          page_start: pageStart,
          page_end: pageEnd,
          pruned: pruned ?? null,
        })),
      )
      .execute();
  }

  /** Another process may have deleted it. */
  private async showReader(id: number): Promise<boolean> {
    const found = await this.ground.database
      .updateTable("documents")
      .set({ seen_at: new Date(this.ground.now()) })
      .where("id", "=", id)
      .where("status", "=", "parsing")
      .returning("id")
      .executeTakeFirst();
    return found !== undefined;
  }
}
