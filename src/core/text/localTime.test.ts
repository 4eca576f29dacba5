import { expect, it } from "vitest";
import { localTimeOf } from "./localTime";

it.each([
  ["2026-03-05T08:07:02", "2026-03-05 08:07:02.000"],
  ["yesterday", "yesterday"],
  ["2026-13-45", "2026-13-45"],
  ["", ""],
])("shows the time %j as %j", (sent, shown) => expect(localTimeOf(sent)).toBe(shown));
