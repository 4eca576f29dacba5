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
  private numbers = new Float64Array(64);
  private readonly others: SqlValue[] = [];
  private count = 0;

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
