import type { Dialect, Driver } from "kysely";
import { currentCaller } from "../queue/currentCaller";
import { FairQueue } from "../queue/FairQueue";

/** The weight of one measurement in the moving average. */
const weight = 0.05;
/** Longer measurements are capped: a nightly VACUUM says nothing about the next query. */
const maxSampleMs = 100;

/** A fair queue for database connections: a thousand requests of one caller delay only that caller. */
export class ConnectionQueue {
  private readonly queue: FairQueue;
  /** How long a connection is in use on average. */
  private averageMs = 1;

  constructor(private readonly connections: number) {
    // One more than there are connections. If all are held by requests that need a second one, this lets one of
    // them wait at the driver, which has a timeout. In this queue, they would wait for ever.
    this.queue = new FairQueue(connections + 1);
  }

  /** Estimates how long a new request of the current caller would wait for a connection, in milliseconds. */
  get waitMs(): number {
    return (this.queue.countAhead(currentCaller()) * this.averageMs) / this.connections;
  }

  /** Wraps a dialect so that this queue hands out its connections. */
  wrapDialect(dialect: Dialect): Dialect {
    return {
      createAdapter: () => dialect.createAdapter(),
      createIntrospector: (database) => dialect.createIntrospector(database),
      createQueryCompiler: () => dialect.createQueryCompiler(),
      createDriver: () => this.wrapDriver(dialect.createDriver()),
    };
  }

  private wrapDriver(driver: Driver): Driver {
    const acquire = driver.acquireConnection.bind(driver);
    const release = driver.releaseConnection.bind(driver);
    const acquiredAt = new WeakMap<object, number>();
    driver.acquireConnection = async () => {
      await this.queue.acquire(currentCaller());
      try {
        const connection = await acquire();
        acquiredAt.set(connection, performance.now());
        return connection;
      } catch (error) {
        this.queue.release();
        throw error;
      }
    };
    driver.releaseConnection = async (connection) => {
      const usedMs = Math.min(maxSampleMs, performance.now() - (acquiredAt.get(connection) ?? 0));
      this.averageMs += (usedMs - this.averageMs) * weight;
      try {
        await release(connection);
      } finally {
        // A slot that is not released would be missing until the next start.
        this.queue.release();
      }
    };
    return driver;
  }
}
