import { readFile } from "node:fs/promises";
import { checkVersion } from "../../src/core/net/contract/version";
import { subject } from "../frame/Subject";
import { news } from "./news";

interface Build {
  readonly version: string;
  readonly build: number;
}

/** Of the app that this server gives out. Read anew each time: a new one may be put there while the server runs. */
async function readBuild(): Promise<Build | undefined> {
  try {
    return JSON.parse(await readFile("dist/build.json", "utf8"));
  } catch {
    // While developing there is none.
    return undefined;
  }
}

/** Tells apps that are open what is new, and those that are too old that they have to be renewed. */
export const version = subject({
  name: "version",
  migrations: {},
  serve(api, { settings }) {
    api.answer(checkVersion, async ({ build }, { language }) => {
      const latest = await readBuild();
      const has_update = latest !== undefined && latest.build > build;
      return {
        has_update,
        force_update: has_update && build < settings.oldestBuild,
        channel: "self_hosted",
        latest_version: latest?.version,
        latest_build: latest?.build,
        release_notes: news[language],
        // A web app renews itself.
        self_update_enabled: false,
      };
    });
  },
});
