import { findChromium } from "../scripts/ensureTools.mjs";

/** Options for a browser whose microphone plays a file in a loop. */
export const speakFrom = (file: string) => ({
  launchOptions: {
    executablePath: findChromium(),
    args: [
      "--use-fake-device-for-media-stream",
      "--use-fake-ui-for-media-stream",
      `--use-file-for-fake-audio-capture=${file}`,
    ],
  },
});
