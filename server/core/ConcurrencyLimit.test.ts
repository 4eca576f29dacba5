import { expect, it } from "vitest";
import { ConcurrencyLimit, type IncomingBody } from "./ConcurrencyLimit";

const alone = (caller: string) => ({ caller, network: `${caller}'s` });

it("limits each caller, and all of them together", () => {
  const limit = new ConcurrencyLimit({ perCaller: 3, total: 5 });
  const release = limit.acquire(alone("anna"), 3);
  expect(() => limit.acquire(alone("anna"))).toThrow();
  limit.acquire(alone("ben"), 2);
  expect(() => limit.acquire(alone("carl"))).toThrow();
  release();
  limit.acquire(alone("anna"), 2);
  limit.acquire(alone("carl"));
});

it("aborts slow uploads first, then new ones of a caller that uses more than the next one", () => {
  const limit = new ConcurrencyLimit({ perCaller: 3, total: 5 });
  const gone: string[] = [];
  const take = (name: string, amount: number, isLate?: boolean) =>
    limit.acquire(alone(name), amount, { isTooSlow: () => isLate, abort: () => gone.push(name) });
  take("anna", 3, false);
  take("ben", 2, true);
  take("carl", 2);
  expect(gone).toEqual(["ben"]);
  expect(() => take("dora", 2)).toThrow();
  take("dora", 1);
  expect(gone).toEqual(["ben", "carl"]);
});

it("limits a network with many accounts, and aborts only its own uploads for it", () => {
  const limit = new ConcurrencyLimit({ perCaller: 2, perNetwork: 4, total: 5 });
  const take = (network: string, caller: string, body?: IncomingBody) =>
    limit.acquire({ network, caller }, 2, body);
  let isGone = false;
  take("stranger's", "s1", { isTooSlow: () => isGone, abort: () => {} });
  const release = take("stranger's", "s2");
  expect(() => take("stranger's", "s3")).toThrow();
  isGone = true;
  take("stranger's", "s3");
  release();
  take("school", "anna");
});
