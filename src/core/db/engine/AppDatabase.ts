import { troubleOf } from "./DatabaseError";
import type { DatabaseRequest, JobOutcome } from "./DatabaseServer";
import { type SelectResult, type SqlValue, toRows } from "./SqliteConnection";

/** The way to the database's thread; in tests it leads straight to the server. */
export type DatabaseLink = (
  request: DatabaseRequest,
  onProgress?: (progress: unknown) => void,
) => Promise<unknown>;

/** Names a job of the worker together with what goes in, what comes out and what it reports. */
export interface JobKey<Input, Output, Progress = never> {
  readonly name: string;
  readonly types?: { input: Input; output: Output; progress: Progress };
}

export interface CollectionReader {
  runSelect<Row>(sql: string, params?: readonly SqlValue[]): Promise<Row[]>;
}

/** What an action may do inside a transaction. Use this object there: the database itself would wait for its end. */
export interface DatabaseTransaction extends CollectionReader {
  /** Runs a statement without rows; the result is how many rows it changed. */
  runStatement(sql: string, params?: readonly SqlValue[]): Promise<number>;
  /** The same statement once for each list of values. */
  runStatements(sql: string, paramLists: readonly (readonly SqlValue[])[]): Promise<void>;
}

export interface TransactionOptions {
  /**
   * Lists do not look again after this change. A study session writes so for each rating and announces all of
   * them at its end.
   */
  quiet?: boolean;
}

const listsInMessage = 1000;

/** The one collection. Everybody reads freely; every change goes through a transaction. */
export class AppDatabase implements CollectionReader {
  private readonly listeners = new Set<() => void>();
  private readonly damageListeners = new Set<() => void>();
  private state: "opening" | "open" | "damaged" = "opening";
  private jobs = 0;

  constructor(
    private readonly send: DatabaseLink,
    private readonly restart: () => void = () => {},
  ) {}

  async runSelect<Row>(sql: string, params?: readonly SqlValue[]): Promise<Row[]> {
    return toRows<Row>((await this.link({ kind: "select", sql, params })) as SelectResult);
  }

  /** All that the action writes, or nothing. For a write that a learner started, see `changeCollection`. */
  async runInDatabaseTransaction<Result>(
    action: (transaction: DatabaseTransaction) => Promise<Result>,
    { quiet = false }: TransactionOptions = {},
  ): Promise<Result> {
    const transaction = (await this.link({ kind: "begin" })) as number;
    let result: Result;
    try {
      result = await action(this.inside(transaction));
    } catch (error) {
      await this.link({ kind: "rollback", transaction });
      throw error;
    }
    await this.link({ kind: "commit", transaction });
    if (!quiet) this.announceChange();
    return result;
  }

  async runJob<Input, Output, Progress>(
    key: JobKey<Input, Output, Progress>,
    input: Input,
    { onProgress, signal }: { onProgress?: (progress: Progress) => void; signal?: AbortSignal } = {},
  ): Promise<Output> {
    signal?.throwIfAborted();
    this.jobs += 1;
    const job = this.jobs;
    const cancel = () => void this.link({ kind: "cancel", job });
    signal?.addEventListener("abort", cancel);
    try {
      const outcome = (await this.link(
        { kind: "job", name: key.name, input, job },
        onProgress as (progress: unknown) => void,
      )) as JobOutcome;
      if (outcome.wrote) this.announceChange();
      return outcome.output as Output;
    } catch (error) {
      signal?.throwIfAborted();
      throw error;
    } finally {
      signal?.removeEventListener("abort", cancel);
    }
  }

  /** Tries again after the collection did not open. */
  async reopen(): Promise<void> {
    this.restart();
    this.state = "opening";
    await this.runSelect("SELECT 1");
    this.announceChange();
  }

  announceChange() {
    for (const listener of this.listeners) listener();
  }

  onChange(listener: () => void): () => void {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  }

  /** Once, when the collection did open and something in it cannot be read. */
  onDamage(listener: () => void): () => void {
    this.damageListeners.add(listener);
    return () => this.damageListeners.delete(listener);
  }

  private async link(...request: Parameters<DatabaseLink>): Promise<unknown> {
    try {
      const result = await this.send(...request);
      if (this.state === "opening") this.state = "open";
      return result;
    } catch (error) {
      if (this.state === "open" && troubleOf(error) === "damaged") {
        this.state = "damaged";
        for (const listener of this.damageListeners) listener();
      }
      throw error;
    }
  }

  private inside(transaction: number): DatabaseTransaction {
    return {
      runSelect: async <Row>(sql: string, params?: readonly SqlValue[]) =>
        toRows<Row>((await this.link({ kind: "select", sql, params, transaction })) as SelectResult),
      runStatement: (sql, params) => this.link({ kind: "run", sql, params, transaction }) as Promise<number>,
      runStatements: async (sql, paramLists) => {
        // The database writes the first of them while the page still sends the rest.
        const sent: Promise<unknown>[] = [];
        for (let start = 0; start < paramLists.length; start += listsInMessage) {
          const part = paramLists.slice(start, start + listsInMessage);
          sent.push(this.link({ kind: "runMany", sql, paramLists: part, transaction }));
        }
        await Promise.all(sent);
      },
    };
  }
}
