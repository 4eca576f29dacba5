import type { Database, PreparedStatement, Sqlite3Static } from "@sqlite.org/sqlite-wasm";
import type { SqlValue } from "./SqliteConnection";

const rowReady = 100;
const done = 101;
const integer = 1;
const float = 2;
const text = 3;
const blob = 4;

/**
 * A prepared statement that calls SQLite's WebAssembly functions directly. The package's own class takes ten
 * times as long to read a row, and three times as long to write one.
 */
export class SqliteStatement {
  private readonly engine;
  private readonly pointer;
  private names: string[] | undefined;

  constructor(
    private readonly sqlite: Sqlite3Static,
    private readonly database: Database,
    private readonly statement: PreparedStatement,
  ) {
    this.engine = sqlite.wasm.exports;
    this.pointer = statement.pointer;
  }

  /** Cached, since the schema changes only while the collection opens. */
  columnNames(): string[] {
    this.names ??= this.statement.columnCount > 0 ? this.statement.getColumnNames() : [];
    return this.names;
  }

  /** Sets the parameters. Values that equal those of the run `before` are still set, and are skipped. */
  bind(params: readonly SqlValue[], before?: readonly SqlValue[]) {
    if (before && before.length !== params.length)
      throw new Error("A statement takes the same number of values each time");
    for (let index = 0; index < params.length; index += 1) {
      const value = params[index];
      if (before && value === before[index] && typeof value !== "object") continue;
      const result = this.bindValue(index + 1, value);
      if (result !== 0) this.database.checkRc(result);
    }
  }

  /** Returns true if there is a row to read. */
  step(): boolean {
    const result = this.engine.sqlite3_step(this.pointer);
    if (result !== rowReady && result !== done) this.database.checkRc(result);
    return result === rowReady;
  }

  /** For columns that contain only numbers. */
  readNumber(column: number): number {
    return this.engine.sqlite3_column_double(this.pointer, column);
  }

  read(column: number): SqlValue {
    const { engine, pointer } = this;
    switch (engine.sqlite3_column_type(pointer, column)) {
      case integer: {
        const value = engine.sqlite3_column_double(pointer, column);
        return Number.isSafeInteger(value) ? value : engine.sqlite3_column_int64(pointer, column);
      }
      case float:
        return engine.sqlite3_column_double(pointer, column);
      case text:
        return decode(this.bytes(engine.sqlite3_column_text(pointer, column), column));
      case blob:
        return this.bytes(engine.sqlite3_column_blob(pointer, column), column).slice();
      default:
        return null;
    }
  }

  /** Prepares the next run, and releases the read lock of this one. Returns false if this run has failed. */
  rewind(): boolean {
    return this.engine.sqlite3_reset(this.pointer) === 0;
  }

  /** Like `rewind`, but also clears the parameters. */
  reset(): boolean {
    this.engine.sqlite3_clear_bindings(this.pointer);
    return this.rewind();
  }

  finalize() {
    this.statement.finalize();
  }

  private bytes(start: number, column: number): Uint8Array {
    const length = this.engine.sqlite3_column_bytes(this.pointer, column);
    return this.sqlite.wasm.heap8u().subarray(start, start + length);
  }

  private bindValue(index: number, value: unknown): number {
    const { engine, pointer } = this;
    if (value === null) return engine.sqlite3_bind_null(pointer, index);
    if (typeof value === "number") {
      if ((value | 0) === value) return engine.sqlite3_bind_int(pointer, index, value);
      if (Number.isInteger(value)) return engine.sqlite3_bind_int64(pointer, index, BigInt(value));
      return engine.sqlite3_bind_double(pointer, index, value);
    }
    if (typeof value === "bigint") return engine.sqlite3_bind_int64(pointer, index, value);
    if (typeof value === "string") {
      // UTF-8 needs at most three bytes for each UTF-16 unit.
      const start = this.allocate(value.length * 3);
      const length = encode(value, this.sqlite.wasm.heap8u(), start);
      return engine.sqlite3_bind_text(pointer, index, start, length, this.sqlite.capi.SQLITE_WASM_DEALLOC);
    }
    if (value instanceof Uint8Array) {
      const start = this.allocate(value.length);
      this.sqlite.wasm.heap8u().set(value, start);
      return engine.sqlite3_bind_blob(
        pointer,
        index,
        start,
        value.length,
        this.sqlite.capi.SQLITE_WASM_DEALLOC,
      );
    }
    throw new TypeError(`Parameter ${index} of a statement has the unsupported type ${typeof value}`);
  }

  /** SQLite frees the memory when it no longer needs the value. */
  private allocate(length: number): number {
    const start = this.engine.sqlite3_malloc(length || 1);
    if (!start) throw new RangeError("Not enough memory for the parameters of a statement");
    return start;
  }
}

const encoder = new TextEncoder();
const decoder = new TextDecoder("utf-8", { ignoreBOM: true });

// Most texts are short ASCII. For these, a loop is faster than calling the encoder or decoder.

function encode(text: string, memory: Uint8Array, start: number): number {
  if (text.length <= 64) {
    let index = 0;
    for (; index < text.length; index += 1) {
      const code = text.charCodeAt(index);
      if (code > 127) break;
      memory[start + index] = code;
    }
    if (index === text.length) return index;
  }
  return encoder.encodeInto(text, memory.subarray(start, start + text.length * 3)).written;
}

function decode(bytes: Uint8Array): string {
  if (bytes.length > 24) return decoder.decode(bytes);
  let decoded = "";
  for (const byte of bytes) {
    if (byte > 127) return decoder.decode(bytes);
    decoded += String.fromCharCode(byte);
  }
  return decoded;
}
