import { readFile } from "node:fs/promises";
import { checkVersion } from "../../src/core/net/contract/version";
import { defineFeature } from "../core/ServerFeature";
import { news } from "./news";

interface Build {
  readonly version: string;
  readonly build: number;
}

/** Reads the build of the delivered app. Not cached, because it may be replaced while the server runs. */
async function readBuild(): Promise<Build | undefined> {
  try {
    return JSON.parse(await readFile("dist/build.json", "utf8"));
  } catch {
    // In development, there is no build.
    return undefined;
  }
}

/** Tells running apps about a new version. Builds before OLDEST_BUILD have to update. */
export const version = defineFeature({
  name: "version",
  migrations: {},
  serve(api, { settings }) {
    api.handle(checkVersion, async ({ build }, { language }) => {
      const latest = await readBuild();
      const has_update = latest !== undefined && latest.build > build;
      return {
        has_update,
        force_update: has_update && build < settings.oldestBuild,
        channel: "self_hosted",
        latest_version: latest?.version,
        latest_build: latest?.build,
        release_notes: news[language],
        // For apps that install updates themselves. A web app only reloads.
        self_update_enabled: false,
      };
    });
  },
});
