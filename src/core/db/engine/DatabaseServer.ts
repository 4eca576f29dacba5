import { AppLogger } from "../../AppLogger";
import type { JobKey } from "./AppDatabase";
import { DatabaseError, type DatabaseErrorKind, databaseErrorKind, Refusal } from "./DatabaseError";
import type { SelectResult, SqliteConnection, SqlValue } from "./SqliteConnection";

/** Long work that runs in the database worker, so that it does not block the page. */
export type DatabaseJob<Input = unknown, Output = unknown, Progress = unknown> = (
  input: Input,
  context: JobContext<Progress>,
) => Promise<Output>;

/** Registers a job under the name of its key, and checks it against the key's types. */
// Lets the build remove the jobs from the page's code, which only needs their keys.
/* @__NO_SIDE_EFFECTS__ */
export function databaseJob<Input, Output, Progress>(
  { name }: JobKey<Input, Output, Progress>,
  run: DatabaseJob<Input, Output, Progress>,
): Readonly<Record<string, DatabaseJob>> {
  return { [name]: run as DatabaseJob };
}

export interface JobContext<Progress> {
  /** Runs between the page's statements. */
  read<Result>(action: (connection: SqliteConnection) => Result | Promise<Result>): Promise<Result>;
  /**
   * Runs in a transaction, which blocks all other statements. A quiet one neither notifies the listeners nor
   * truncates the write-ahead log.
   */
  write<Result>(
    action: (connection: SqliteConnection) => Result | Promise<Result>,
    options?: { quiet?: boolean },
  ): Promise<Result>;
  report(progress: Progress): void;
  signal: AbortSignal;
}

export type DatabaseRequest =
  | { kind: "select"; sql: string; params?: readonly SqlValue[]; transaction?: number }
  | { kind: "run"; sql: string; params?: readonly SqlValue[]; transaction?: number }
  | { kind: "runMany"; sql: string; paramLists: readonly (readonly SqlValue[])[]; transaction?: number }
  | { kind: "begin" }
  | { kind: "commit" | "rollback"; transaction: number }
  | { kind: "job"; name: string; input: unknown; job: number }
  | { kind: "cancel"; job: number };

export interface JobOutcome {
  output: unknown;
  wrote: boolean;
}

/** An error as plain data, which the worker can send to the page. */
export interface DatabaseFailure {
  message: string;
  kind: DatabaseErrorKind;
  refusal?: Pick<Refusal, "text" | "reason">;
}

export function toFailure(error: unknown): DatabaseFailure {
  const message = error instanceof Error ? error.message : String(error);
  return {
    message,
    kind: databaseErrorKind(error),
    ...(error instanceof Refusal ? { refusal: { text: error.text, reason: error.reason } } : {}),
  };
}

export function fromFailure({ message, kind, refusal }: DatabaseFailure): Error {
  return refusal ? new Refusal(refusal.text, refusal.reason) : new DatabaseError(message, kind);
}

/**
 * Runs the requests for one connection in order. It is a mutex: while a transaction is open, all statements
 * that do not belong to it wait for its end.
 */
export class DatabaseServer {
  private opening: Promise<SqliteConnection> | undefined;
  private lastRequest: Promise<unknown> = Promise.resolve();
  private openTransaction: { id: number; end: () => void } | undefined;
  private transactions = 0;
  private readonly runningJobs = new Map<number, AbortController>();

  constructor(
    private readonly open: () => Promise<SqliteConnection>,
    private readonly jobs: Readonly<Record<string, DatabaseJob>> = {},
  ) {}

  async handle(
    request: DatabaseRequest,
    onProgress: (progress: unknown) => void = () => {},
  ): Promise<unknown> {
    switch (request.kind) {
      case "select":
      case "run":
      case "runMany": {
        if (request.transaction === undefined)
          return this.withConnection((connection) => execute(connection, request));
        this.expectOpen(request.transaction);
        return execute(await this.connection(), request);
      }
      case "begin":
        return this.begin();
      case "commit":
      case "rollback":
        return this.end(request);
      case "job":
        return this.runJob(request, onProgress);
      case "cancel":
        return this.runningJobs.get(request.job)?.abort();
    }
  }

  /**
   * The first statement opens the collection. If that fails, all later statements fail with the same error.
   */
  private connection(): Promise<SqliteConnection> {
    this.opening ??= this.open();
    return this.opening;
  }

  private withConnection<Result>(
    action: (connection: SqliteConnection) => Result | Promise<Result>,
  ): Promise<Result> {
    const result = this.lastRequest.then(async () => action(await this.connection()));
    this.lastRequest = result.catch(() => {});
    return result;
  }

  private begin(): Promise<number> {
    return new Promise((resolve, reject) => {
      this.withConnection((connection) => {
        connection.run("BEGIN IMMEDIATE");
        this.transactions += 1;
        const id = this.transactions;
        return new Promise<void>((end) => {
          this.openTransaction = { id, end };
          resolve(id);
        });
      }).catch(reject);
    });
  }

  private async end({ kind, transaction }: { kind: "commit" | "rollback"; transaction: number }) {
    const { end } = this.expectOpen(transaction);
    const connection = await this.connection();
    try {
      if (kind === "commit") connection.run("COMMIT");
    } finally {
      // A failed commit leaves the transaction open. Without a rollback, its writes would be in the next one.
      connection.rollback();
      this.openTransaction = undefined;
      end();
    }
  }

  private expectOpen(transaction: number) {
    if (this.openTransaction?.id !== transaction) throw new Error("This transaction has already ended");
    return this.openTransaction;
  }

  /** Truncates the write-ahead log. After a large write it is long, and every start would read all of it. */
  private truncateLog() {
    this.withConnection((connection) => connection.run("PRAGMA wal_checkpoint(TRUNCATE)")).catch((error) =>
      AppLogger.warning("[Collection] The write-ahead log could not be truncated", error),
    );
  }

  private async runJob(
    { name, input, job }: { name: string; input: unknown; job: number },
    onProgress: (progress: unknown) => void,
  ): Promise<JobOutcome> {
    const run = this.jobs[name];
    if (!run) throw new Error(`No such database job: ${name}`);
    const controller = new AbortController();
    this.runningJobs.set(job, controller);
    let wrote = false;
    try {
      const output = await run(input, {
        signal: controller.signal,
        report: onProgress,
        read: (action) => this.withConnection(action),
        write: (action, { quiet = false } = {}) =>
          this.withConnection(async (connection) => {
            connection.run("BEGIN IMMEDIATE");
            try {
              const result = await action(connection);
              controller.signal.throwIfAborted();
              connection.run("COMMIT");
              wrote ||= !quiet;
              return result;
            } finally {
              connection.rollback();
            }
          }),
      });
      return { output, wrote };
    } finally {
      this.runningJobs.delete(job);
      if (wrote) this.truncateLog();
    }
  }
}

function execute(
  connection: SqliteConnection,
  request: Extract<DatabaseRequest, { sql: string }>,
): SelectResult | number | undefined {
  switch (request.kind) {
    case "select":
      return connection.select(request.sql, request.params);
    case "run":
      return connection.run(request.sql, request.params);
    case "runMany":
      connection.runMany(request.sql, request.paramLists);
      return undefined;
  }
}
