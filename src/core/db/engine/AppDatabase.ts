import { databaseErrorKind } from "./DatabaseError";
import type { DatabaseRequest, JobOutcome } from "./DatabaseServer";
import { type SelectResult, type SqlValue, toRows } from "./SqliteConnection";

/** Sends a request to the database worker. In tests, it calls the `DatabaseServer` directly. */
export type DatabaseLink = (
  request: DatabaseRequest,
  onProgress?: (progress: unknown) => void,
) => Promise<unknown>;

/** The name of a worker's job, with the types of its input, output and progress. */
export interface JobKey<Input, Output, Progress = never> {
  readonly name: string;
  readonly types?: { input: Input; output: Output; progress: Progress };
}

export interface CollectionReader {
  runSelect<Row>(sql: string, params?: readonly SqlValue[]): Promise<Row[]>;
}

/**
 * A transaction. Inside the action, use only this object: a query to the `AppDatabase` would wait for the end
 * of the transaction, and never return.
 */
export interface DatabaseTransaction extends CollectionReader {
  /** Runs a statement without result rows. Returns the number of changed rows. */
  runStatement(sql: string, params?: readonly SqlValue[]): Promise<number>;
  /** Runs a statement once for each list of parameters. */
  runStatements(sql: string, paramLists: readonly (readonly SqlValue[])[]): Promise<void>;
}

export interface TransactionOptions {
  /**
   * Does not notify the listeners, so that lists do not reload. A study session writes each rating like this,
   * and notifies them once at its end.
   */
  quiet?: boolean;
}

const listsInMessage = 1000;

/** The page's access to the collection. All writes need a transaction. */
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

  /**
   * Commits all writes of the action, or none. For a change that the learner starts, use `changeCollection`.
   */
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

  /** Retries after the collection could not be opened. */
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

  /** Called once, if damaged data are found after the collection was opened. */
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
      if (this.state === "open" && databaseErrorKind(error) === "damaged") {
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
        // Sent in parts, so that the worker writes the first rows while the page still sends the others.
        const requests: Promise<unknown>[] = [];
        for (let start = 0; start < paramLists.length; start += listsInMessage) {
          const part = paramLists.slice(start, start + listsInMessage);
          requests.push(this.link({ kind: "runMany", sql, paramLists: part, transaction }));
        }
        await Promise.all(requests);
      },
    };
  }
}
