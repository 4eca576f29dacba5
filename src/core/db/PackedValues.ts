import type { SqlValue } from "./SqliteConnection";

/**
 * Rows as they travel between the threads, one value after the other. Numbers, which are most of them, change hands
 * without being copied; NaN, which SQLite does not know, stands for the next of the other values.
 */
export interface PackedValues {
  numbers: Float64Array<ArrayBuffer>;
  others: SqlValue[];
}

export class ValuePacker {
  private numbers: Float64Array<ArrayBuffer>;
  private readonly others: SqlValue[] = [];
  private count = 0;

  constructor(expected = 64) {
    this.numbers = new Float64Array(expected);
  }

  add(value: SqlValue) {
    if (this.count === this.numbers.length) {
      const larger = new Float64Array(4 * this.count + 64);
      larger.set(this.numbers);
      this.numbers = larger;
    }
    if (typeof value === "number" && !Number.isNaN(value)) this.numbers[this.count] = value;
    else {
      this.numbers[this.count] = Number.NaN;
      this.others.push(value);
    }
    this.count += 1;
  }

  pack(): PackedValues {
    return { numbers: this.numbers.subarray(0, this.count), others: this.others };
  }
}

/** Gives the values back in their order, one with each call. */
export function unpacker({ numbers, others }: PackedValues): () => SqlValue {
  let index = 0;
  let next = 0;
  return () => {
    const number = numbers[index++] as number;
    return Number.isNaN(number) ? (others[next++] as SqlValue) : number;
  };
}

/** So many lists, all of one length. */
export interface PackedLists extends PackedValues {
  count: number;
  length: number;
}

export function packLists(lists: readonly (readonly SqlValue[])[]): PackedLists {
  const length = lists[0]?.length ?? 0;
  const packer = new ValuePacker(lists.length * length);
  for (const list of lists) {
    if (list.length !== length) throw new Error("A statement takes the same number of values each time");
    for (const value of list) packer.add(value);
  }
  return { count: lists.length, length, ...packer.pack() };
}

export function unpackLists({ count, length, ...values }: PackedLists): SqlValue[][] {
  const next = unpacker(values);
  const lists: SqlValue[][] = [];
  for (let index = 0; index < count; index += 1) {
    const list: SqlValue[] = [];
    for (let place = 0; place < length; place += 1) list.push(next());
    lists.push(list);
  }
  return lists;
}
