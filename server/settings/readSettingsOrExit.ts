import { privateFolder } from "./privateFolder";
import { readRegistration } from "./registration";
import { readServerAddress } from "./serverAddress";
import { readSettings, type Settings } from "./settings";

/** Reads the settings at the start of a program. An invalid one ends it, with a message that names it. */
export function readSettingsOrExit(): Settings {
  try {
    readRegistration();
    readServerAddress();
    const settings = readSettings();
    privateFolder(settings.dataFolder);
    return settings;
  } catch (error) {
    console.error((error as Error).message);
    process.exit(1);
  }
}
