import type { SqlValue } from "./SqliteConnection";

/**
 * The values of all rows in one sequence, for messages between threads. Most are numbers: their array is
 * transferred, not copied. NaN, which SQLite cannot store, is a placeholder for the next value of `others`.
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
