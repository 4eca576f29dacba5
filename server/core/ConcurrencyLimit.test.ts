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
  const aborted: string[] = [];
  const upload = (name: string, amount: number, isTooSlow?: boolean) =>
    limit.acquire(alone(name), amount, { isTooSlow: () => isTooSlow, abort: () => aborted.push(name) });
  upload("anna", 3, false);
  upload("ben", 2, true);
  upload("carl", 2);
  expect(aborted).toEqual(["ben"]);
  expect(() => upload("dora", 2)).toThrow();
  upload("dora", 1);
  expect(aborted).toEqual(["ben", "carl"]);
});

it("limits a network with many accounts, and aborts only its own uploads for it", () => {
  const limit = new ConcurrencyLimit({ perCaller: 2, perNetwork: 4, total: 5 });
  const upload = (network: string, caller: string, body?: IncomingBody) =>
    limit.acquire({ network, caller }, 2, body);
  let isTooSlow = false;
  upload("stranger's", "s1", { isTooSlow: () => isTooSlow, abort: () => {} });
  const release = upload("stranger's", "s2");
  expect(() => upload("stranger's", "s3")).toThrow();
  isTooSlow = true;
  upload("stranger's", "s3");
  release();
  upload("school", "anna");
});
