import { expect, it, vi } from "vitest";
import type { SoundPlayerReports } from "../../platform/SoundPlayer";
import { AudioTrimNotifier } from "./AudioTrimNotifier";

async function openTrim(length: number) {
  let reports: SoundPlayerReports | undefined;
  const player = { play: vi.fn(async () => {}), pause: vi.fn(), close: vi.fn() };
  const cut = vi.fn(async () => new File(["cut"], "a.m4a"));
  const file = new File(["whole"], "a.m4a");
  const trim = new AudioTrimNotifier(file, {
    decode: async () => ({ length, waveform: [1] }),
    cut,
    openPlayer: (_file, playerReports) => {
      reports = playerReports;
      return player;
    },
  });
  await trim.load();
  return { trim, cut, player, file, reports: () => reports! };
}

it.each([
  [10, [-3, 100], [0, 10]],
  [10, [9.8, 9.9], [9.5, 10]],
  [10, [4, 4.1], [4, 4.5]],
  [0.3, [0.1, 0.2], [0, 0.3]],
  [0, [1, 2], [0, 0]],
])("limits the selection in a sound of %d seconds from %j to %j", async (length, [start, end], range) => {
  const { trim } = await openTrim(length);
  trim.setRange(start!, end!);
  expect([trim.getState().start, trim.getState().end]).toEqual(range);
});

it("plays only the selection, and from its start if the position is outside", async () => {
  const { trim, player, reports } = await openTrim(10);
  trim.setRange(2, 5);
  trim.seek(8);
  await trim.togglePreview();
  expect(player.play).toHaveBeenCalledWith(2);
  reports().onPosition(3);
  expect(trim.getState().position).toBe(3);
  reports().onPosition(5.01);
  expect(trim.getState()).toMatchObject({ isPreviewing: false, position: 2 });
  await trim.togglePreview();
  trim.release();
  expect(trim.getState().isPreviewing).toBe(false);
});

it("writes the selection once, and keeps it if that fails", async () => {
  const { trim, cut, file } = await openTrim(10);
  expect(await trim.confirm()).toBe(file);
  trim.setRange(2, 5);
  const [first, second] = await Promise.all([trim.confirm(), trim.confirm()]);
  expect(second).toBeUndefined();
  expect(await first!.text()).toBe("cut");
  expect(cut.mock.calls).toEqual([[file, { start: 2, end: 5 }]]);
  cut.mockRejectedValueOnce(new Error("no room"));
  expect(await trim.confirm()).toBeUndefined();
  expect(trim.getState()).toMatchObject({ start: 2, end: 5, isProcessing: false });
  expect(trim.getState().error).toBeDefined();
});
