import { expect, it } from "vitest";
import { formatByteSize } from "./formatByteSize";

it.each([
  [512, "512 B"],
  [1023, "1023 B"],
  [1024, "1.0 KB"],
  [1_048_575, "1024.0 KB"],
  [1_048_576, "1.0 MB"],
  [1_572_864, "1.5 MB"],
])("formats %d bytes as %j", (bytes, text) => expect(formatByteSize(bytes)).toBe(text));
