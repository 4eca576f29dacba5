import { mkdtempSync, readdirSync, rmSync, statSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, it } from "vitest";
import { supportCommand } from "../../src/core/net/contract/support";
import { openTestServer } from "../openTestServer";
import { readSecret } from "./secrets";

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "quorvale-secrets-"));
});
afterEach(() => rmSync(folder, { recursive: true }));

it("generates a secret once, in a folder that other users cannot read", () => {
  const data = join(folder, "data");
  const secret = readSecret(data, "operator");
  expect(secret).toMatch(/^[0-9a-f]{30}$/);
  expect(readSecret(data, "operator")).toBe(secret);
  expect(readdirSync(data)).toEqual(["operator.secret"]);
  expect(statSync(data).mode & 0o777).toBe(0o700);
});

it("rejects an empty operator key, which a power cut may leave behind", async () => {
  writeFileSync(join(folder, "operator.secret"), "\n");
  const server = await openTestServer({ dataFolder: folder });
  const runCommand = async (key: string) =>
    (await server.request(supportCommand, { do: "list" }, { headers: { "X-Operator-Key": key } })).code;
  expect(await runCommand("")).not.toBe(0);
  expect(await runCommand(readSecret(folder, "operator"))).toBe(0);
});
