import { expect, it } from "vitest";
import { runHooks } from "../ui/runHooks";
import { useAtomValue } from "./atom";
import { createContainer } from "./createContainer";
import { loaded } from "./loaded";
import { useReloadOnShow } from "./useReloadOnShow";

const settled = () => new Promise((resolve) => setTimeout(resolve));

it("reloads when a page comes back, also if the data was reloaded while the page was covered", async () => {
  let loads = 0;
  const source = loaded(async () => ++loads);
  const container = createContainer();
  const show = () =>
    runHooks(container, () => {
      useAtomValue(source);
      useReloadOnShow(source);
      return null;
    });
  const cover = show();
  await settled();
  expect(loads).toBe(1);
  cover();
  await container.set(source);
  expect(loads).toBe(2);
  const close = show();
  await settled();
  expect(container.get(source)).toEqual({ data: 3, isLoading: false });
  close();
});
