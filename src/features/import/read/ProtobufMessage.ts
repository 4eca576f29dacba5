/** Reads the values of a protobuf message by field number. There is no schema: callers know the types. */
export class ProtobufMessage {
  private readonly values = new Map<number, (bigint | Uint8Array)[]>();

  constructor(bytes: Uint8Array) {
    let at = 0;
    const take = (length: number) => {
      if (at + length > bytes.length) throw new Error("The protobuf message is truncated");
      at += length;
      return bytes.subarray(at - length, at);
    };
    const varint = () => {
      let value = 0n;
      for (let place = 0n; place < 64n; place += 7n) {
        const byte = take(1)[0]!;
        value |= BigInt(byte & 127) << place;
        if (byte < 128) return value;
      }
      throw new Error("A number in the protobuf message has more than 64 bits");
    };
    while (at < bytes.length) {
      const key = Number(varint());
      const field = Math.floor(key / 8);
      const list = this.values.get(field) ?? [];
      this.values.set(field, list);
      switch (key % 8) {
        case 0:
          list.push(varint());
          break;
        case 1:
          list.push(take(8));
          break;
        case 2:
          list.push(take(Number(varint())));
          break;
        case 5:
          list.push(take(4));
          break;
        default:
          throw new Error(`Unknown wire type in a protobuf message: ${key % 8}`);
      }
    }
  }

  /** Returns the last value of a field, or `undefined` if it is missing or too large to be exact. */
  number(field: number): number | undefined {
    const value = this.values.get(field)?.at(-1);
    return typeof value === "bigint" && value <= Number.MAX_SAFE_INTEGER ? Number(value) : undefined;
  }

  /** Returns a signed 64-bit id, rounded to the same number as if it were read from JSON. */
  id(field: number): number | undefined {
    const value = this.values.get(field)?.at(-1);
    return typeof value === "bigint" ? Number(BigInt.asIntN(64, value)) : undefined;
  }

  bytes(field: number): Uint8Array | undefined {
    const value = this.values.get(field)?.at(-1);
    return value instanceof Uint8Array ? value : undefined;
  }

  text(field: number): string {
    return new TextDecoder().decode(this.bytes(field));
  }

  messages(field: number): ProtobufMessage[] {
    return (this.values.get(field) ?? [])
      .filter((value) => value instanceof Uint8Array)
      .map((bytes) => new ProtobufMessage(bytes));
  }
}
