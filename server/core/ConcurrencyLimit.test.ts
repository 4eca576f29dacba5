import { expect, it } from "vitest";
import { type Arrival, Shares } from "./ConcurrencyLimit";

const alone = (caller: string) => ({ caller, network: `${caller}'s` });

it("limits each caller, and all of them together", () => {
  const shares = new Shares({ share: 3, whole: 5 });
  const leave = shares.take(alone("anna"), 3);
  expect(() => shares.take(alone("anna"))).toThrow();
  shares.take(alone("ben"), 2);
  expect(() => shares.take(alone("carl"))).toThrow();
  leave();
  shares.take(alone("anna"), 2);
  shares.take(alone("carl"));
});

it("aborts slow uploads first, then new ones of a caller that uses more than the next one", () => {
  const shares = new Shares({ share: 3, whole: 5 });
  const gone: string[] = [];
  const take = (name: string, amount: number, isLate?: boolean) =>
    shares.take(alone(name), amount, { isLate: () => isLate, giveUp: () => gone.push(name) });
  take("anna", 3, false);
  take("ben", 2, true);
  take("carl", 2);
  expect(gone).toEqual(["ben"]);
  expect(() => take("dora", 2)).toThrow();
  take("dora", 1);
  expect(gone).toEqual(["ben", "carl"]);
});

it("limits a network with many accounts, and aborts only its own uploads for it", () => {
  const shares = new Shares({ share: 2, network: 4, whole: 5 });
  const take = (network: string, caller: string, arrival?: Arrival) =>
    shares.take({ network, caller }, 2, arrival);
  let isGone = false;
  take("stranger's", "s1", { isLate: () => isGone, giveUp: () => {} });
  const leave = take("stranger's", "s2");
  expect(() => take("stranger's", "s3")).toThrow();
  isGone = true;
  take("stranger's", "s3");
  leave();
  take("school", "anna");
});
