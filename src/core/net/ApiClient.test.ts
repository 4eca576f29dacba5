import { expect, it, onTestFinished, vi } from "vitest";
import { fixedClock } from "../../platform/Clock";
import { ApiClient } from "./ApiClient";
import { ApiException, isLostConnection, UnauthorizedException } from "./ApiException";
import { RequestSigner } from "./contract/RequestSigner";

const clock = fixedClock("2026-03-10T09:00");

function tokenUntil(moment: string, name = "a") {
  const payload = btoa(JSON.stringify({ exp: new Date(moment).getTime() / 1000, name }));
  return `head.${payload}.sign`;
}
const old = tokenUntil("2026-03-10T10:00", "old");
const fresh = tokenUntil("2026-03-10T11:00", "fresh");

type MockResponse = Response | Error | Promise<Response>;
const json = (body: unknown, status = 200) => Response.json(body, { status });
const fine = (data: unknown = null) => json({ code: 0, message: "", data });
const newTokens = () => fine({ accessToken: fresh });

/** A signed-in client, whose server responds with `answer`. */
function anApp(respond: (path: string, request: Request, token: string | null) => MockResponse) {
  const requestedPaths: string[] = [];
  const requests: Request[] = [];
  const client = new ApiClient({
    origin: "http://server",
    signer: new RequestSigner({
      appKey: "app",
      secret: "secret",
      scheme: "1",
      timeMaskLabel: "t",
      signatureLabel: "s",
    }),
    now: clock.now,
    fetch: async (input, init) => {
      const request = new Request(input, init);
      requests.push(request);
      const path = request.url.replace("http://server/api/v1", "");
      requestedPaths.push(path);
      const result = await respond(path, request, request.headers.get("authorization"));
      if (result instanceof Error) throw result;
      return result;
    },
  });
  client.setTokens({ access: old, refresh: "renew" });
  client.onSessionExpired = vi.fn();
  client.onForbidden = vi.fn();
  return { client, requestedPaths, requests };
}

const failureOf = (call: Promise<unknown>) =>
  call.then(
    () => undefined,
    (error: ApiException) => error,
  );

it.each([
  [json({ code: 0 }), { message: "", data: undefined }],
  [json({ message: "missing code" }), new ApiException(-1, "missing code")],
  [json({ code: 401, msg: "签名错误" }), new ApiException(401, "签名错误")],
  [json([1]), new ApiException(-4, { zh: "响应数据格式错误", en: "" })],
  [new Response("oops", { status: 500 }), new ApiException(500, { zh: "服务器响应异常 (500)", en: "" })],
  [new Response('{"message":"full"}', { status: 507 }), new ApiException(507, "full")],
  [new TypeError("Failed to fetch"), new ApiException(-2, { zh: "网络连接失败，请检查网络", en: "" })],
])("parses response %#", async (response, expected) => {
  const { client } = anApp(() => response);
  const result = await client.get("/api/v1/x").catch((error) => error);
  if (!(expected instanceof ApiException)) expect(result).toEqual(expected);
  else expect([result.code, result.message]).toEqual([expected.code, expected.message]);
  expect(client.onSessionExpired).not.toHaveBeenCalled();
});

it("refreshes an expired login once for parallel requests, and retries them", async () => {
  const { client, requestedPaths } = anApp((path, _request, token) => {
    if (path === "/auth/refresh") return newTokens();
    if (token === `Bearer ${fresh}`) return fine(path);
    return path === "/b" ? json({ code: -1, message: "请先登录" }) : json({}, 401);
  });
  const storeTokens = vi.fn(async () => {});
  client.onTokensRefreshed = storeTokens;
  const answers = await Promise.all(["/a", "/b", "/c"].map((path) => client.get(path)));
  expect(answers.map(({ data }) => data)).toEqual(["/a", "/b", "/c"]);
  expect(requestedPaths.filter((path) => path === "/auth/refresh")).toHaveLength(1);
  expect(storeTokens).toHaveBeenCalledExactlyOnceWith({ access: fresh, refresh: "renew" });
});

it("refreshes the access token shortly before it expires", async () => {
  const { client, requestedPaths } = anApp((path) => (path === "/auth/refresh" ? newTokens() : fine()));
  client.setTokens({ access: tokenUntil("2026-03-10T09:05"), refresh: "renew" });
  await client.get("/x");
  client.setTokens({ access: "not a token", refresh: "renew" });
  await client.get("/y");
  expect(requestedPaths).toEqual(["/auth/refresh", "/x", "/y"]);
});

it.each([
  ["there is no network", () => new TypeError("Failed to fetch"), -2],
  ["the server is down", () => new Response("", { status: 502 }), 502],
  ["a hotel's Wi-Fi shows its own login page", () => new Response("<html>"), -4],
  ["a proxy responds with 403", () => new Response("<html>", { status: 403 }), 403],
  ["the server has an error", () => json({ code: 503, message: "later" }), 503],
  ["the app is too old for its signature", () => json({ code: 400, message: "请求签名无效" }, 400), 400],
])("stays signed in when the login cannot be refreshed because %s", async (_why, respondToRefresh, code) => {
  const { client } = anApp((path) => (path === "/auth/refresh" ? respondToRefresh() : json({}, 401)));
  expect((await failureOf(client.get("/x")))?.code).toBe(code);
  expect(client.onSessionExpired).not.toHaveBeenCalled();
  expect(client.accessToken).toBe(old);
});

it("throws the error of the retry, and stays signed in", async () => {
  const { client } = anApp((path, _request, token) => {
    if (path === "/auth/refresh") return newTokens();
    return token === `Bearer ${fresh}` ? json({ code: 12, message: "no" }) : json({}, 401);
  });
  expect((await failureOf(client.get("/x")))?.code).toBe(12);
  expect(client.onSessionExpired).not.toHaveBeenCalled();
});

it.each([
  ["refuses", () => json({ code: 401, message: "expired" })],
  ["refuses by status", () => json({}, 403)],
])("reports an expired login when the server %s to refresh it", async (_how, refusal) => {
  const { client } = anApp((path) => (path === "/auth/refresh" ? refusal() : json({}, 401)));
  expect(await failureOf(client.get("/x"))).toBeInstanceOf(UnauthorizedException);
  expect(client.onSessionExpired).toHaveBeenCalledOnce();
});

it("opens no login page for guests, nor after the learner has signed out", async () => {
  const { client } = anApp(() => json({ code: 401, message: "请先登录" }));
  client.clearTokens();
  expect(await failureOf(client.get("/x"))).toBeInstanceOf(UnauthorizedException);
  client.setTokens({ access: old, refresh: "renew" });
  const failure = failureOf(client.get("/y"));
  client.clearTokens();
  expect(await failure).toBeInstanceOf(UnauthorizedException);
  expect(client.onSessionExpired).not.toHaveBeenCalled();
});

it("ignores new tokens that arrive after the logout", async () => {
  let respondToRefresh = (_: Response) => {};
  const refreshResponse = new Promise<Response>((resolve) => {
    respondToRefresh = resolve;
  });
  const { client, requestedPaths } = anApp((path) =>
    path === "/auth/refresh" ? refreshResponse : json({}, 401),
  );
  client.onTokensRefreshed = vi.fn(async () => {});
  const failure = failureOf(client.get("/x"));
  await vi.waitFor(() => expect(requestedPaths).toContain("/auth/refresh"));
  client.clearTokens();
  respondToRefresh(newTokens());
  await failure;
  expect(client.accessToken).toBeUndefined();
  expect(client.onTokensRefreshed).not.toHaveBeenCalled();
});

it("sends nothing with the login of another account that signs in during a refresh", async () => {
  let failRefresh = (_: Response) => {};
  const refreshResponse = new Promise<Response>((resolve) => {
    failRefresh = resolve;
  });
  const { client, requestedPaths, requests } = anApp((path) =>
    path === "/auth/refresh" ? refreshResponse : fine(),
  );
  const expiring = tokenUntil("2026-03-10T09:01", "anna");
  client.setTokens({ access: expiring, refresh: "renew" });
  const sending = client.post("/x");
  await vi.waitFor(() => expect(requestedPaths).toContain("/auth/refresh"));
  client.setTokens({ access: fresh, refresh: "of another account" });
  failRefresh(new Response("", { status: 502 }));
  await sending;
  expect(requests.at(-1)?.headers.get("authorization")).toBe(`Bearer ${expiring}`);
});

it("passes on why a login was refused, whatever the status", async () => {
  const demand = { captcha_required: true, captcha_token: "c" };
  const { client } = anApp(() => json({ code: 7, message: "captcha", data: demand }, 401));
  expect(await failureOf(client.post("/auth/login", { body: {} }))).toMatchObject({ code: 7, data: demand });
  expect(client.onSessionExpired).not.toHaveBeenCalled();
});

it("shows the message of a 403", async () => {
  const { client } = anApp(() => json({ code: 9, message: "closed" }, 403));
  await failureOf(client.get("/x"));
  expect(client.onForbidden).toHaveBeenCalledExactlyOnceWith("closed");
});

it("sends neither login nor signature to other hosts, and does not sign arrays and forms", async () => {
  const { client, requests } = anApp(() => new Response(new Uint8Array([1, 2, 3])));
  const response = await client.open({ method: "GET", path: "https://elsewhere/deck.json" });
  expect(await response.bytes()).toEqual(new Uint8Array([1, 2, 3]));
  await failureOf(client.post("/x", { body: [1] }));
  await failureOf(client.post("/x", { body: new FormData() }));
  await failureOf(client.get("/x", { query: { word: "日语", nothing: undefined } }));
  const has = (name: string) => requests.map(({ headers }) => headers.has(name));
  expect(has("authorization")).toEqual([false, true, true, true]);
  expect(has("x-signature")).toEqual([false, false, false, true]);
  expect(requests[3]!.url).toBe("http://server/api/v1/x?word=%E6%97%A5%E8%AF%AD");
});

it("times out if a response does not start or stalls, and can be cancelled", async () => {
  const never = new Promise<Response>(() => {});
  const stalled = new Response(new ReadableStream({ start: (body) => body.enqueue(new Uint8Array([1])) }));
  const { client } = anApp((path) => (path === "/stalls" ? stalled : never));
  const timeouts = { response: 20, chunk: 20 };
  expect((await failureOf(client.get("/x", { timeouts })))?.code).toBe(-1);
  expect((await failureOf(client.get("/stalls", { timeouts })))?.code).toBe(-1);
  const cancel = new AbortController();
  const { client: other } = anApp((_path, { signal }) => {
    cancel.abort();
    return signal.aborted ? new DOMException("aborted", "AbortError") : never;
  });
  expect((await failureOf(other.get("/x", { signal: cancel.signal })))?.message).toBe("网络请求已取消");
});

it("does not mistake the login page of a hotel's Wi-Fi for a file or a stream", async () => {
  const { client } = anApp(() => new Response("<html>", { headers: { "content-type": "text/html" } }));
  const failure = await failureOf(client.open({ method: "POST", path: "/ai/chat", body: {} }));
  expect(isLostConnection(failure)).toBe(true);
});

it("signs with the server's time if the phone's clock is days off", async () => {
  const date = new Date("2026-03-07T09:00").toUTCString();
  const isOld = () => Response.json({ code: 400, message: "签名已过期" }, { status: 400, headers: { date } });
  const { client, requestedPaths } = anApp(() => (requestedPaths.length <= 2 ? isOld() : fine("it")));
  client.setTokens({ access: old });
  const answers = await Promise.all([client.get("/x"), client.get("/y")]);
  expect(answers.map(({ data }) => data)).toEqual(["it", "it"]);
});

it("parses an event stream that is split within characters and lines", async () => {
  const text = "data: 你好\n\n: ping\n\ndata: a\r\ndata: b\r\n\r\ndata: unfinished";
  const bytes = new TextEncoder().encode(text);
  const body = new ReadableStream({
    start(controller) {
      for (let at = 0; at < bytes.length; at += 4) controller.enqueue(bytes.slice(at, at + 4));
      controller.close();
    },
  });
  const { client } = anApp(() => new Response(body, { headers: { "content-type": "text/event-stream" } }));
  const response = await client.open({ method: "POST", path: "/ai/chat", body: {} });
  const events: string[] = [];
  for await (const event of response.events()) events.push(event);
  expect(events).toEqual(["你好", "a\nb"]);
});

it.each([
  ["refuses connections", () => new TypeError("Failed to fetch")],
  ["is out of its proxy's reach", () => new Response("", { status: 502 })],
])("retries a GET, but no POST, if a restarting server %s", async (_how, away) => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { client, requestedPaths } = anApp(() => (requestedPaths.length === 1 ? away() : fine("here")));
  const response = client.get("/x");
  await vi.runAllTimersAsync();
  expect((await response).data).toBe("here");
  requestedPaths.length = 0;
  expect(await failureOf(client.post("/y"))).toBeInstanceOf(ApiException);
});

it("retries with backoff while the server is overloaded, up to a limit", async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const overloaded = () =>
    Response.json(
      { code: 503, message: "Please try again in a moment." },
      { status: 503, headers: { "Retry-After": "2" } },
    );
  const calls = async (path: string) => {
    const app = anApp((path) =>
      path === "/soon" && app.requestedPaths.length > 2 ? fine("here") : overloaded(),
    );
    const start = Date.now();
    const answer = app.client.get(path).then(
      ({ data }) => data,
      (error: ApiException) => error.text.en,
    );
    await vi.runAllTimersAsync();
    return { answer: await answer, calls: app.requestedPaths.length, seconds: (Date.now() - start) / 1000 };
  };
  expect(await calls("/soon")).toMatchObject({ answer: "here", calls: 3 });
  const late = await calls("/late");
  expect(late.answer).toBe("Please try again in a moment.");
  expect(late.seconds).toBeLessThan(20);
});
