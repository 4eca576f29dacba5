import { type ChildProcess, spawn } from "node:child_process";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test } from "@playwright/test";

let server: ChildProcess | undefined;
let folder = "";

test.beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "server-"));
});
test.afterEach(() => {
  server?.kill("SIGKILL");
  rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
});

/** A server of its own, with its database in a folder. Gives its address. */
function startServer(): Promise<string> {
  const started = spawn(process.execPath, ["dist-server/main.js"], {
    env: { ...process.env, PORT: "0", DATA_FOLDER: folder, DATABASE_URL: "", PASSWORD_COST: "8" },
    stdio: ["ignore", "pipe", "inherit"],
  });
  server = started;
  return new Promise((resolve) => {
    started.stdout.on("data", (text) => {
      const address = String(text).match(/http:\S+/)?.[0];
      if (address) resolve(address);
    });
  });
}

async function post(address: string, path: string, body: object): Promise<{ code: number }> {
  const response = await fetch(new URL(`/api/v1${path}`, address), {
    method: "POST",
    body: JSON.stringify(body),
  });
  return (await response.json()) as { code: number };
}

test("a server that is killed while it writes has kept all that it said it had", async () => {
  const password = "secret1";
  const device = { device_id: "", device_name: "", os_type: "" };
  const address = await startServer();
  const kept: string[] = [];
  const writing = [1, 2, 3].map(async (writer) => {
    for (let count = 0; ; count++) {
      const username = `writer${writer}_${count}`;
      const answer = await post(address, "/auth/register", {
        username,
        password,
        re_password: password,
        ...device,
      }).catch(() => undefined);
      if (!answer) return;
      if (answer.code === 0) kept.push(username);
    }
  });
  await expect.poll(() => kept.length, { timeout: 60_000 }).toBeGreaterThan(60);
  server?.kill("SIGKILL");
  await Promise.all(writing);

  const again = await startServer();
  for (const username of kept) {
    expect(await post(again, "/auth/login", { username, password }), username).toMatchObject({ code: 0 });
  }
});
