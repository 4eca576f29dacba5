import { readdir, readFile } from "node:fs/promises";
import { join } from "node:path";
import * as v from "valibot";
import { sttModelInfo, sttModels } from "../../src/core/net/contract/dictation";
import { fileIfThere } from "../core/fileIfThere";
import { defineFeature } from "../core/ServerFeature";
import { serverLog } from "../core/serverLog";

const address = "/uploads/dictation/";

/**
 * Offers voice models for dictation without a network. They are in the data folder, each as a package with a
 * JSON file for the catalogue beside it. `npm run dictation` adds them.
 */
export const dictation = defineFeature({
  name: "dictation",
  migrations: {},
  serve(api, { settings }) {
    const folder = join(settings.dataFolder, "dictation");

    async function readModel(name: string) {
      try {
        return v.parse(sttModelInfo, JSON.parse(await readFile(join(folder, name), "utf8")));
      } catch (error) {
        serverLog.error(`The voice model ${name} cannot be read`, error);
        return undefined;
      }
    }

    api.handle(sttModels, async () => {
      const names = (await readdir(folder).catch(() => [])).filter((name) => name.endsWith(".json"));
      const models = (await Promise.all(names.map(readModel))).filter((model) => model !== undefined);
      // The model that was added first is recommended.
      models.sort((a, b) => (a.sort_order ?? 0) - (b.sort_order ?? 0));
      return {
        default_code: models[0]?.model_code ?? "",
        items: models.map((model, index) => ({
          ...model,
          is_default: index === 0 ? 1 : 0,
          file_url: `${address}${model.model_code}.zip`,
        })),
      };
    });

    api.http.get(`${address}:name`, async (context) => {
      const name = context.req.param("name");
      const file = /^[\w-][\w.-]*\.zip$/.test(name) ? await fileIfThere(join(folder, name)) : undefined;
      if (!file) return context.notFound();
      const headers = {
        "Content-Type": "application/zip",
        "Cache-Control": "no-cache",
        "Accept-Ranges": "bytes",
      };
      // After a lost connection, the phone requests only the rest.
      const start = Number(/^bytes=(\d+)-$/.exec(context.req.header("range") ?? "")?.[1] ?? 0);
      if (start === 0)
        return context.body(file.stream(), 200, { ...headers, "Content-Length": `${file.size}` });
      if (start >= file.size) return context.body(null, 416, { "Content-Range": `bytes */${file.size}` });
      return context.body(file.slice(start).stream(), 206, {
        ...headers,
        "Content-Length": `${file.size - start}`,
        "Content-Range": `bytes ${start}-${file.size - 1}/${file.size}`,
      });
    });
  },
});
