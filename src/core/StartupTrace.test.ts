import { expect, it } from "vitest";
import { createStartupTrace } from "./StartupTrace";

function aTrace() {
  let time = 1000;
  const printed: string[] = [];
  const frames: (() => void)[] = [];
  const trace = createStartupTrace({
    now: () => time,
    print: (text) => printed.push(text),
    onFrame: (callback) => frames.push(callback),
  });
  return {
    trace,
    printed,
    wait: (ms: number) => {
      time += ms;
    },
    drawFrame: () => {
      for (const callback of frames.splice(0)) callback();
    },
  };
}

it("prints each step with the time since the entry and since the step before", () => {
  const { trace, printed, wait } = aTrace();
  trace.mark("too early");
  trace.start();
  wait(12);
  trace.mark("main.bindingReady");
  wait(30);
  trace.mark("main.runApp", "已提交");
  expect(printed.slice(1)).toEqual([
    "[StartupTrace]     12ms     (+12ms)  main.bindingReady",
    "[StartupTrace]     42ms     (+30ms)  main.runApp  |  已提交",
  ]);
  expect(printed[0]).toContain("     0ms      (+0ms)  main.entry");
});

it("records a measured step even if it fails, and rethrows the error", async () => {
  const { trace, printed, wait } = aTrace();
  trace.start();
  const failure = new Error("no storage");
  const opening = trace.measure("bootstrap.preferences", async () => {
    wait(7);
    throw failure;
  });
  await expect(opening).rejects.toBe(failure);
  expect(printed.at(-1)).toContain("cost=7ms  bootstrap.preferences");
});

it("records a repeated step once, and still runs it every time", async () => {
  const { trace, printed } = aTrace();
  const load = () => trace.measure("home.stats", async () => "stats", { once: true });
  expect(await load()).toBe("stats");
  trace.start();
  trace.markOnce("home.stats");
  trace.markOnce("home.stats");
  expect(await load()).toBe("stats");
  expect(printed.filter((line) => line.includes("home.stats"))).toHaveLength(1);
});

it("summarizes only new steps, the slowest first", () => {
  const { trace, printed, wait, drawFrame } = aTrace();
  trace.start();
  trace.startFrameTimings();
  drawFrame();
  wait(16);
  drawFrame();
  for (const [index, ms] of [5, 50, 1, 20, 3, 4].entries()) {
    wait(ms);
    trace.mark(`step${index}`);
  }
  trace.dump("启动页结束");
  const first = printed.at(-1) ?? "";
  expect(first).toContain("===== [StartupTrace] 启动页结束 | 距 main() 入口 99ms");
  expect(first).toContain("Top: step1=50ms > step0=21ms > step3=20ms > step5=4ms > step4=3ms\n");
  expect(first).toContain("（1 帧，");

  const length = printed.length;
  trace.dump("again");
  expect(printed).toHaveLength(length);
  wait(2);
  trace.mark("home.dataReady");
  trace.dump("首页数据就绪");
  expect(printed.at(-1)).not.toContain("step1");
  expect(printed.at(-1)).toContain("Top: home.dataReady=2ms\n");
});
