import { setTimeout as wait } from "node:timers/promises";
import { expect, it } from "vitest";
import { login, register } from "../../src/core/net/contract/account";
import { readMessage } from "../../src/core/net/contract/channel";
import { uploadDocument } from "../../src/core/net/contract/documents";
import { apiBase, apiCodes } from "../../src/core/net/contract/endpoint";
import { gameChannel } from "../../src/core/net/contract/game";
import { RequestSigner } from "../../src/core/net/contract/RequestSigner";
import { submitTicket } from "../../src/core/net/contract/support";
import { uploadFile } from "../../src/core/net/contract/uploads";
import { openTestServer } from "../openTestServer";
import { testSigningSettings } from "../settings/signingSettings";

const loginPath = apiBase + login.path;

it.each([
  ["an unknown path", "/api/v2/x", {}, 404, apiCodes.notFound],
  ["invalid JSON", loginPath, { method: "POST", body: "{" }, 400, apiCodes.badRequest],
  ["a request without a required field", loginPath, { method: "POST", body: "{}" }, 400, apiCodes.badRequest],
  [
    "a null character, which PostgreSQL cannot store",
    loginPath,
    { method: "POST", body: JSON.stringify({ username: "a\0", password: "secret1" }) },
    400,
    apiCodes.badRequest,
  ],
  ["an oversized body", loginPath, { method: "POST", body: "x".repeat(2e6) }, 413, apiCodes.tooLarge],
])("responds to %s with an error in the usual JSON", async (_what, path, request, status, code) => {
  const { http } = await openTestServer();
  const response = await http.request(path, { ...request, headers: { "Accept-Language": "en" } });
  expect(response.status).toBe(status);
  expect(await response.json()).toMatchObject({ code, message: expect.stringMatching(/^\w.* /), data: null });
});

it("stops at the first invalid value: a request with thousands would block the process", async () => {
  const { http } = await openTestServer();
  const request = { method: "POST", body: `{"images":[${"{},".repeat(40_000)}{}]}` };
  const cpuBefore = process.cpuUsage();
  for (let count = 0; count < 8; count += 1) {
    const response = await http.request(apiBase + submitTicket.path, request);
    expect(response.status).toBe(400);
  }
  const answer = `{"room_id":"1","selected_indexes":[${"{},".repeat(5000)}{}]}`;
  for (let count = 0; count < 60; count += 1)
    expect(readMessage(gameChannel.fromApp, `{"action":"submit_answer","data":${answer}}`)).toBeUndefined();
  expect(process.cpuUsage(cpuBefore).user / 1000).toBeLessThan(1000);
});

it("accepts signed requests only unchanged, also if the phone's clock is hours off", async () => {
  const { http, clock } = await openTestServer();
  const body = JSON.stringify({ username: "小明", password: "p w" });
  const send = async (sentBody: string, hoursOff: number) => {
    const request = { method: "POST", path: loginPath, query: "", body: new TextEncoder().encode(body) };
    const headers = new RequestSigner(testSigningSettings).buildHeaders(
      request,
      clock.now() / 1000 + hoursOff * 3600,
    );
    const response = await http.request(loginPath, { method: "POST", body: sentBody, headers });
    return ((await response.json()) as { message: string }).message;
  };
  expect(await send(body, 8)).toBe("用户名或密码错误");
  expect(await send(body.replace("p w", "other"), 0)).toContain("签名无效");
  expect(await send(body, 25)).toContain("日期和时间");
});

it("allows cross-origin requests only from the origins in the settings", async () => {
  const { http } = await openTestServer({ allowedOrigins: ["https://app.example"] });
  const allowedOrigin = async (Origin: string) => {
    const headers = { Origin, "Access-Control-Request-Method": "POST" };
    const response = await http.request(loginPath, { method: "OPTIONS", headers });
    return response.headers.get("access-control-allow-origin");
  };
  expect(await allowedOrigin("https://app.example")).toBe("https://app.example");
  expect(await allowedOrigin("https://elsewhere.example")).toBeNull();
});

it("serves other networks in time while one sends hundreds of requests, even invalid ones", async () => {
  const { http } = await openTestServer({ trustsProxy: true });
  const servedNetworks: string[] = [];
  const send = async (address: string) => {
    await http.request(`${apiBase}/nothing`, { headers: { "X-Forwarded-For": address } });
    servedNetworks.push(address);
  };
  const school = "198.51.100.7";
  await Promise.all([...Array(300).fill("203.0.113.9"), school].map(send));
  expect(servedNetworks.indexOf(school)).toBeLessThan(30);
});

it("does not read an upload without a login", async () => {
  const { http } = await openTestServer();
  let chunksRead = 0;
  const body = new ReadableStream({
    pull(file) {
      chunksRead += 1;
      file.enqueue(new Uint8Array(1000));
    },
  });
  const init = { method: "POST", body, duplex: "half", headers: { "X-Signature": "1" } };
  expect((await http.request(apiBase + uploadDocument.path, init)).status).toBe(401);
  expect(chunksRead).toBeLessThan(5);
});

it("does not parse a form with thousands of parts, which would block the process", async () => {
  const { http } = await openTestServer();
  const upload = async (otherParts: number) => {
    const body = new FormData();
    body.append("file", new File(["\x89PNG\r\n\x1a\n".repeat(2)], "a.gif"));
    for (let count = 0; count < otherParts; count += 1) body.append("other", new File([], "b"));
    const response = await http.request(apiBase + uploadFile.path, { method: "POST", body });
    return ((await response.json()) as { message: string }).message;
  };
  expect(await upload(1)).toContain("JPG");
  expect(await upload(1000)).toContain("file");
});

it("responds with 503 and Retry-After to a caller with too many requests, and serves the others", async () => {
  const { http, database, request } = await openTestServer();
  const person = { username: "anna", password: "secret-1" };
  const phone = { device_id: "1", device_name: "1", os_type: "web" };
  await request(register, { ...person, re_password: person.password, ...phone });
  const { accessToken } = (await request(login, person)).data;
  const path = `${apiBase}/app/market/public/decks`;
  const listDecks = async () => http.request(path);
  // The first request opens the database.
  await listDecks();
  const guestResponses: Promise<Response>[] = [];
  let annaResponse: Response | Promise<Response> | undefined;
  const keepConnection = (work: () => Promise<unknown>) => database.transaction().execute(work);
  // The server estimates waiting times by how long connections were in use before.
  for (let count = 0; count < 10; count += 1) await keepConnection(() => wait(50));
  await keepConnection(async () => {
    for (let count = 0; count < 100; count += 1) {
      guestResponses.push(listDecks());
      await wait(1);
    }
    annaResponse = http.request(path, { headers: { Authorization: `Bearer ${accessToken}` } });
    await wait(20);
  });
  expect((await annaResponse)?.status).toBe(200);
  const results = (await Promise.all(guestResponses)).map(
    ({ status, headers }) => `${status} ${headers.get("Retry-After")}`,
  );
  expect(results[0]).toBe("200 null");
  expect(new Set(results)).toEqual(new Set(["200 null", "503 1"]));
  expect((await listDecks()).status).toBe(200);
});
