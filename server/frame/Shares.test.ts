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
