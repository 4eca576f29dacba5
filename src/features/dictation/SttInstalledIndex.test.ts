import { expect, test } from "vitest";
import { memberPath } from "../import/read/extractZipToDirectory";
import { folderName, indexOfFolders, readInstalledIndex } from "./SttInstalledIndex";

const model = { code: "small", version: "1", md5: "", dir_name: "small_1" };

test("keeps names from a server within the folder of voice models", () => {
  expect(folderName({ code: "../cards", version: "1.0 beta/2" })).toBe(".._cards_1.0_beta_2");
  expect(memberPath("data\\.\\model.onnx")).toEqual(["data", "model.onnx"]);
  expect(() => memberPath("data/../../cards")).toThrow();
  for (const dir_name of ["..", "../collection", ""]) {
    expect(readInstalledIndex(JSON.stringify({ models: { small: { ...model, dir_name } } }))).toBeUndefined();
  }
});

test("rebuilds a damaged list of installed models from their folders", () => {
  expect(readInstalledIndex('{"active_code": "sm')).toBeUndefined();
  expect(indexOfFolders(["small_1"])).toEqual({ active_code: null, models: { small: model } });
  expect(readInstalledIndex(JSON.stringify({ active_code: null, models: { small: model } }))?.models).toEqual(
    {
      small: model,
    },
  );
});
