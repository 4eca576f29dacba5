import { expect, it } from "vitest";
import { createContainer } from "./createContainer";
import { loaded } from "./loaded";
import { reload } from "./reload";

it("waits until everything has been reloaded, even if something fails", async () => {
  let fetched = 0;
  const slow = loaded(async () => {
    await new Promise((resolve) => setTimeout(resolve, 10));
    fetched += 1;
    return fetched;
  });
  const broken = loaded(async () => {
    throw new Error("no network");
  });
  const container = createContainer();
  await reload(container, [slow, broken]);
  await reload(container, [slow, broken]);
  expect(container.get(slow)).toEqual({ data: fetched, isLoading: false });
  expect(fetched).toBeGreaterThan(1);
});
