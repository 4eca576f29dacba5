import { expect, it } from "vitest";
import { aiCodes } from "../../src/core/net/contract/ai";
import { modelService } from "./modelService";

const settings = { url: "https://model.example/v1/chat/completions", key: "secret-key", model: "m" };
const wrap = (delta: object, finish_reason?: string) =>
  `data: ${JSON.stringify({ choices: [{ delta, finish_reason }] })}\n\n`;
const say = (content: string) => wrap({ content });
const stop = `${wrap({}, "stop")}data: [DONE]\n\n`;

/** Reads the answer of a service that sends these pieces. Numbers are pauses in milliseconds. */
async function ask(pieces: readonly (string | number)[], status = 200) {
  let requestBody: unknown;
  const model = modelService(settings, {
    timeouts: { firstWord: 60, whole: 150 },
    async fetch(_url, init) {
      requestBody = JSON.parse(String(init?.body));
      const signal = init!.signal!;
      const body = new ReadableStream({
        async start(controller) {
          signal.addEventListener("abort", () => controller.error(signal.reason));
          for (const piece of pieces) {
            if (typeof piece === "number") await new Promise((resolve) => setTimeout(resolve, piece));
            else if (!signal.aborted) controller.enqueue(new TextEncoder().encode(piece));
          }
          if (!signal.aborted) controller.close();
        },
      });
      return new Response(body, { status });
    },
  });
  const system = (content: string) => ({ role: "system", content }) as const;
  const user = (content: string) => ({ role: "user", content }) as const;
  const messages = [system("one"), user("a card"), user("?"), system("two")];
  let text = "";
  for await (const piece of model(messages, { signal: new AbortController().signal })) text += piece;
  return { text, requestBody };
}

it("reads an answer, wherever its bytes are split", async () => {
  const stream = say("你好") + say(", you") + stop;
  const { text, requestBody } = await ask([stream.slice(0, 45), stream.slice(45, 90), stream.slice(90)]);
  expect(text).toBe("你好, you");
  expect(requestBody).toMatchObject({
    model: "m",
    stream: true,
    messages: [
      { role: "system", content: "one\n\ntwo" },
      { role: "user", content: "a card\n\n?" },
    ],
  });
});

it.each([
  ["thoughts before the answer", [wrap({ reasoning_content: "hm" }), 70, say("A"), stop], "A"],
  ["an answer that is cut off", [say("A"), wrap({}, "length")], "A"],
])("accepts %s", async (_what, pieces, text) => {
  expect((await ask(pieces)).text).toBe(text);
});

it.each([
  ["does not respond", [100, say("A"), stop], "did not start"],
  ["never ends", [say("A"), 100, say("B"), 100, stop], "took too long"],
  ["breaks off", [say("A")], "before the end"],
  ["fails while it writes", [say("A"), 'data: {"error":{"message":"secret-key"}}\n\n'], "reported an error"],
])("fails if the service %s", async (_what, pieces, message) => {
  await expect(ask(pieces)).rejects.toThrow(message);
});

it("distinguishes a service without credit from a busy one", async () => {
  await expect(ask(['{"error":{"code":"insufficient_quota"}}'], 429)).rejects.toMatchObject({
    code: aiCodes.noEnergy,
  });
  await expect(ask(["{}"], 429)).rejects.toThrow("status 429");
});
