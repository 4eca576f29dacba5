import { runnerImport } from "vite";

// What is wrong with the settings is said before anybody waits for a build.
const { module } = await runnerImport("./server/settings/checkedSettings.ts");
module.checkedSettings();
