import { afterEach, expect, it, vi } from "vitest";
import { requestAudioFocus } from "./audioFocus";
import { openDevicePlayer } from "./SoundPlayer";

class SilentAudio extends EventTarget {
  paused = true;
  currentTime = 0;
  async play() {
    this.paused = false;
  }
  pause() {
    this.paused = true;
  }
}

afterEach(() => vi.unstubAllGlobals());

it("never plays at the same time as another sound of the app", async () => {
  vi.stubGlobal("Audio", SilentAudio);
  vi.stubGlobal("requestAnimationFrame", () => 0);
  vi.stubGlobal("cancelAnimationFrame", () => {});
  const silenceOther = vi.fn();
  const onEnd = vi.fn();
  const player = openDevicePlayer(new Blob() as File, { onPosition: () => {}, onEnd });
  requestAudioFocus(silenceOther);
  await player.play(0);
  expect(silenceOther).toHaveBeenCalledOnce();
  expect(onEnd).not.toHaveBeenCalled();
  requestAudioFocus(() => {});
  expect(onEnd).toHaveBeenCalledOnce();
});
