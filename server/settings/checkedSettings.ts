import { privateFolder } from "./privateFolder";
import { readRegistration } from "./registration";
import { readServerAddress } from "./serverAddress";
import { readSettings, type Settings } from "./settings";

/** For programs that somebody starts: a wrong setting ends them, with a sentence that names it. */
export function checkedSettings(): Settings {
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
