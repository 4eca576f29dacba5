import { findChromium } from "../scripts/ensureTools.mjs";

/** Options of a browser whose microphone hears a file, over and over. */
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
