import { runnerImport } from "vite";

// Reports invalid settings before the operator waits for a build.
const { module } = await runnerImport("./server/settings/readSettingsOrExit.ts");
module.readSettingsOrExit();
