import type { Dialect, Driver } from "kysely";

/** How much a single time says about the usual one. */
const weight = 0.05;
/** In milliseconds. Work that took longer, such as the night's cleaning, says nothing about the next one. */
const longest = 100;

/** Those who wait for a connection to the database. */
export class Line {
  private waiting = 0;
  /** For how long somebody keeps a connection, in milliseconds. */
  private usual = 1;

  constructor(private readonly connections: number) {}

  /** How long it will take, in milliseconds, until whoever comes now has a connection. */
  get length(): number {
    return (this.waiting * this.usual) / this.connections;
  }

  /** The same dialect, whose connections are counted here. */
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
      this.waiting += 1;
      try {
        const connection = await acquire();
        since.set(connection, performance.now());
        return connection;
      } finally {
        this.waiting -= 1;
      }
    };
    driver.releaseConnection = (connection) => {
      const kept = Math.min(longest, performance.now() - (since.get(connection) ?? 0));
      this.usual += (kept - this.usual) * weight;
      return release(connection);
    };
    return driver;
  }
}
