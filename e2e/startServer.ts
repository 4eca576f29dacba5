import { spawn } from "node:child_process";
import { readSigningSettings } from "../server/settings/signingSettings";

/** Starts a separate server that stores its data in this folder. */
export async function startServer(folder: string, environment: NodeJS.ProcessEnv = {}) {
  const server = spawn(process.execPath, ["dist-server/main.js"], {
    env: {
      ...process.env,
      PORT: "0",
      DATA_FOLDER: folder,
      DATABASE_URL: "",
      PASSWORD_COST: "8",
      // The key that the app was built with.
      SIGNING_SECRET: readSigningSettings().secret,
      ...environment,
    },
    stdio: ["ignore", "pipe", "inherit"],
  });
  const address = await new Promise<string>((resolve) => {
    server.stdout.on("data", (text) => {
      const [found] = String(text).match(/http:\S+/) ?? [];
      if (found) resolve(found);
    });
  });
  return { address, kill: () => server.kill("SIGKILL") };
}
