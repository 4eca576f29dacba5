import type { Dialect, Driver } from "kysely";
import { Turns } from "../turns/Turns";
import { whoAsks } from "../turns/whoAsks";

/** How much a single time says about the usual one. */
const weight = 0.05;
/** In milliseconds. Work that took longer, such as the night's cleaning, says nothing about the next one. */
const longest = 100;

/** Those who wait for a connection to the database. They take turns: a thousand requests of one caller hold up only their own. */
export class ConnectionQueue {
  private readonly turns: Turns;
  /** For how long somebody keeps a connection, in milliseconds. */
  private usual = 1;

  constructor(private readonly connections: number) {
    // One more waits at the driver, which gives up whoever asks for a second connection while they hold the last one.
    this.turns = new Turns(connections + 1);
  }

  /** How long it will take, in milliseconds, until whoever asks now has a connection. */
  get length(): number {
    return (this.turns.before(whoAsks()) * this.usual) / this.connections;
  }

  /** The same dialect, whose connections are given out here. */
  watch(dialect: Dialect): Dialect {
    return {
      createAdapter: () => dialect.createAdapter(),
      createIntrospector: (database) => dialect.createIntrospector(database),
      createQueryCompiler: () => dialect.createQueryCompiler(),
      createDriver: () => this.watchDriver(dialect.createDriver()),
    };
  }

  private watchDriver(driver: Driver): Driver {
    const acquire = driver.acquireConnection.bind(driver);
    const release = driver.releaseConnection.bind(driver);
    const since = new WeakMap<object, number>();
    driver.acquireConnection = async () => {
      await this.turns.begin(whoAsks());
      try {
        const connection = await acquire();
        since.set(connection, performance.now());
        return connection;
      } catch (error) {
        this.turns.end();
        throw error;
      }
    };
    driver.releaseConnection = async (connection) => {
      const kept = Math.min(longest, performance.now() - (since.get(connection) ?? 0));
      this.usual += (kept - this.usual) * weight;
      try {
        await release(connection);
      } finally {
        // One turn that never ends would be missing until the next start.
        this.turns.end();
      }
    };
    return driver;
  }
}
