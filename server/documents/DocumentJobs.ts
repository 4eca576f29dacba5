import { type AttemptTables, exceedsRateLimit } from "../core/rateLimit";
import type { ServerContext } from "../core/ServerFeature";
import { serverLog } from "../core/serverLog";
import { startHeartbeat } from "../core/startHeartbeat";
import type { Chunk } from "./Chunk";
import { DocumentReader, type ReadingFile } from "./DocumentReader";
import type { DocumentErrorKind } from "./documentErrors";
import type { DocumentTables } from "./tables";

/** Rate limit: hundreds of textbooks. An attacker with many accounts could fill the disk within an hour. */
const maxChunks = { network: 200_000, per: "day" } as const;

/** The documents that this process is parsing, or will parse soon. Their chunks are stored as they arrive. */
export class DocumentJobs {
  private readonly reader = new DocumentReader();
  private readonly controllers = new Map<number, AbortController>();

  constructor(private readonly context: ServerContext<DocumentTables & AttemptTables>) {}

  /** The total size of the waiting documents, in bytes. They are kept in memory. */
  get waiting(): number {
    return this.reader.waiting;
  }

  /** Parses a document in the background, until it is finished or deleted. */
  async read(id: number, file: ReadingFile): Promise<void> {
    const controller = new AbortController();
    this.controllers.set(id, controller);
    const stopHeartbeat = startHeartbeat(() => this.writeHeartbeat(id), { abort: () => controller.abort() });
    let count = 0;
    const onChunks = async (chunks: readonly Chunk[]) => {
      await this.countChunks(chunks.length);
      await this.store(id, chunks, count);
      count += chunks.length;
    };
    let fault: DocumentErrorKind | undefined;
    try {
      fault = await this.reader.read(file, { signal: controller.signal, onChunks });
      if (!fault && count === 0) fault = "empty";
    } catch (error) {
      // Storing fails if the document was deleted in the meantime.
      if (!controller.signal.aborted) serverLog.error(`Document ${id} could not be stored`, error);
      fault = "lost";
    }
    stopHeartbeat();
    this.controllers.delete(id);
    await this.end(id, fault);
  }

  /** Stores the result. Also called for a document whose process has crashed. */
  async end(id: number, fault: DocumentErrorKind | undefined): Promise<void> {
    await this.context.database
      .updateTable("documents")
      .set({ status: fault ? "failed" : "parsed", fault: fault ?? null })
      .where("id", "=", id)
      .where("status", "=", "parsing")
      .execute();
  }

  cancel(id: number) {
    this.controllers.get(id)?.abort();
  }

  stop() {
    for (const controller of this.controllers.values()) controller.abort();
  }

  /**
   * Rate limit. Counts chunks and returns whether there are too many. Deleted ones count as well: they use
   * disk space until the next `VACUUM`.
   */
  countChunks(more = 0): Promise<boolean> {
    const { database, now } = this.context;
    return exceedsRateLimit("chunks", { database, now: now(), limit: maxChunks, amount: more });
  }

  private async store(id: number, chunks: readonly Chunk[], first: number) {
    await this.context.database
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

  /** Writes the heartbeat. Returns false if the document was deleted, perhaps by another process. */
  private async writeHeartbeat(id: number): Promise<boolean> {
    const updatedDocument = await this.context.database
      .updateTable("documents")
      .set({ seen_at: new Date(this.context.now()) })
      .where("id", "=", id)
      .where("status", "=", "parsing")
      .returning("id")
      .executeTakeFirst();
    return updatedDocument !== undefined;
  }
}
