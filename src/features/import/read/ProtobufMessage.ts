/** Reads the values of a protobuf message by field number. There is no schema: callers know the types. */
export class ProtobufMessage {
  private readonly values = new Map<number, (number | Uint8Array)[]>();

  constructor(bytes: Uint8Array) {
    let at = 0;
    const take = (length: number) => {
      if (at + length > bytes.length) throw new Error("The protobuf message is truncated");
      at += length;
      return bytes.subarray(at - length, at);
    };
    const varint = () => {
      let value = 0;
      for (let place = 1; ; place *= 128) {
        const byte = take(1)[0]!;
        value += (byte & 127) * place;
        if (byte < 128) return value;
      }
    };
    while (at < bytes.length) {
      const key = varint();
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
          list.push(take(varint()));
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
    return Number.isSafeInteger(value) ? (value as number) : undefined;
  }

  /** Returns an id of up to 64 bits. It is rounded, like those in JSON, but always in the same way. */
  id(field: number): number | undefined {
    const value = this.values.get(field)?.at(-1);
    return typeof value === "number" ? value : undefined;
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
