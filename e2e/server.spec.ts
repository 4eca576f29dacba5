import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test } from "@playwright/test";
import { startServer } from "./startServer";

let server: Awaited<ReturnType<typeof startServer>> | undefined;
let folder = "";

test.beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "server-"));
});
test.afterEach(() => {
  server?.kill();
  rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
});

async function post(address: string, path: string, body: object): Promise<{ code: number }> {
  const response = await fetch(new URL(`/api/v1${path}`, address), {
    method: "POST",
    body: JSON.stringify(body),
  });
  return (await response.json()) as { code: number };
}

test("a server that is killed during writes keeps everything that it has confirmed", async () => {
  const password = "secret1";
  const device = { device_id: "", device_name: "", os_type: "" };
  server = await startServer(folder);
  const { address } = server;
  const usernames: string[] = [];
  const writers = [1, 2, 3].map(async (writer) => {
    for (let count = 0; ; count++) {
      const username = `writer${writer}_${count}`;
      const response = await post(address, "/auth/register", {
        username,
        password,
        re_password: password,
        ...device,
      }).catch(() => undefined);
      if (!response) return;
      if (response.code === 0) usernames.push(username);
    }
  });
  await expect.poll(() => usernames.length, { timeout: 60_000 }).toBeGreaterThan(60);
  server?.kill();
  await Promise.all(writers);

  server = await startServer(folder);
  for (const username of usernames) {
    expect(await post(server.address, "/auth/login", { username, password }), username).toMatchObject({
      code: 0,
    });
  }
});
