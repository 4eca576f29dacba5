import { expect, it } from "vitest";
import { atom } from "./atom";
import { createContainer } from "./createContainer";
import { loaded } from "./loaded";
import { service } from "./service";

const settled = () => new Promise((resolve) => setTimeout(resolve));

it("keeps the old data while reloading, and reports an error until a retry succeeds", async () => {
  const version = atom(1);
  let broken = false;
  const list = loaded(async (get) => {
    const current = get(version);
    if (broken) throw new Error("no network");
    return `list ${current}`;
  });
  const container = createContainer();
  container.sub(list, () => {});
  expect(container.get(list)).toEqual({ isLoading: true });
  await settled();
  expect(container.get(list)).toEqual({ data: "list 1", isLoading: false });

  container.set(version, 2);
  expect(container.get(list)).toEqual({ data: "list 1", isLoading: true });
  await settled();
  expect(container.get(list).data).toBe("list 2");

  broken = true;
  container.set(list);
  await settled();
  expect(container.get(list)).toEqual({ data: "list 2", error: new Error("no network"), isLoading: false });
  broken = false;
  container.set(list);
  await settled();
  expect(container.get(list)).toEqual({ data: "list 2", isLoading: false });
});

it("creates a service once, or uses the provided one", () => {
  let made = 0;
  const counter = service("counter", () => ({ number: ++made }));
  const container = createContainer();
  expect(container.get(counter)).toBe(container.get(counter));
  expect(createContainer([counter.provide({ number: 7 })]).get(counter)).toEqual({ number: 7 });
  expect(() => createContainer().get(service("clock"))).toThrow("clock must be overridden");
});
