import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { fixedClock } from "../../platform/Clock";
import { MediaAccessError } from "../../platform/openMediaStream";
import type { SoundPlayerReports } from "../../platform/SoundPlayer";
import { AudioRecorderNotifier } from "./AudioRecorderNotifier";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function openRecorder() {
  const clock = fixedClock(0);
  const recording = {
    pause: vi.fn(),
    resume: vi.fn(),
    level: () => 0,
    finish: async () => new File(["sound"], "record_0.m4a"),
    cancel: vi.fn(),
  };
  const startRecording = vi.fn(async (_name: string, _onEnd: () => void) => recording);
  let reports: SoundPlayerReports | undefined;
  const player = { play: vi.fn(async () => {}), pause: vi.fn(), close: vi.fn() };
  const recorder = new AudioRecorderNotifier({
    clock,
    startRecording,
    openPlayer: (_file, playerReports) => {
      reports = playerReports;
      return player;
    },
    measure: async () => 9.5,
  });
  const wait = (ms: number) => {
    clock.set(clock.now() + ms);
    vi.advanceTimersByTime(100);
  };
  return { recorder, recording, startRecording, player, wait, reports: () => reports! };
}

it("measures the time correctly in a hidden page, and without pauses", async () => {
  const { recorder, wait } = openRecorder();
  await recorder.start();
  wait(10_000); // With a single timer tick, as in a hidden page.
  expect(recorder.getState().elapsed).toBe(10_000);
  recorder.pause();
  wait(60_000);
  recorder.resume();
  wait(500);
  expect(recorder.getState().elapsed).toBe(10_500);
  await recorder.finish();
  expect(recorder.getState()).toMatchObject({ status: "completed", duration: 9500 });
});

it("keeps what was recorded before a phone call took the microphone", async () => {
  const { recorder, startRecording, wait } = openRecorder();
  await recorder.start();
  wait(3000);
  startRecording.mock.lastCall![1]();
  await vi.waitFor(() => expect(recorder.getState().status).toBe("completed"));
});

it("keeps what was recorded before another page covered the dialog", async () => {
  const { recorder, wait } = openRecorder();
  await recorder.start();
  wait(3000);
  recorder.release();
  await vi.waitFor(() => expect(recorder.getState().status).toBe("completed"));
});

it("can be started again after access to the microphone was refused", async () => {
  const { recorder, startRecording } = openRecorder();
  startRecording.mockRejectedValueOnce(new MediaAccessError("refused"));
  await recorder.start();
  expect(recorder.getState().error?.en).toContain("Tap the record button");
  await recorder.finish();
  expect(recorder.getState().status).toBe("initial");
  await recorder.start();
  expect(recorder.getState()).toMatchObject({ status: "recording", error: undefined });
});

it("releases a microphone that was only allowed after the dialog was closed", async () => {
  const { recorder, recording } = openRecorder();
  const starting = recorder.start();
  recorder.release();
  await starting;
  expect(recording.cancel).toHaveBeenCalled();
  expect(recorder.getState().status).toBe("initial");
});

it("returns to the start when playback has ended", async () => {
  const { recorder, player, wait, reports } = openRecorder();
  await recorder.start();
  wait(9500);
  await recorder.finish();
  await recorder.togglePreview();
  reports().onPosition(4);
  expect(recorder.getState()).toMatchObject({ isPlaying: true, position: 4000 });
  reports().onEnd();
  expect(recorder.getState()).toMatchObject({ isPlaying: false, position: 0 });
  await recorder.togglePreview();
  expect(player.play).toHaveBeenLastCalledWith(0);
});
