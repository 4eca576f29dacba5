import { expect, it } from "vitest";
import { Shares } from "./Shares";

it("gives nobody more than a share, and all together no more than there is", () => {
  const shares = new Shares({ share: 3, whole: 5 });
  const leave = shares.take("anna", 3);
  expect(() => shares.take("anna")).toThrow();
  shares.take("ben", 2);
  expect(() => shares.take("carl")).toThrow();
  leave();
  shares.take("anna", 2);
  shares.take("carl");
});

it("lets those give way who are late, or have just begun with more than whoever asks", () => {
  const shares = new Shares({ share: 3, whole: 5 });
  const gone: string[] = [];
  const take = (name: string, amount: number, isLate?: boolean) =>
    shares.take(name, amount, { isLate: () => isLate, giveUp: () => gone.push(name) });
  take("anna", 3, false);
  take("ben", 2, true);
  take("carl", 2);
  expect(gone).toEqual(["ben"]);
  expect(() => take("dora", 2)).toThrow();
  take("dora", 1);
  expect(gone).toEqual(["ben", "carl"]);
});
