import { readdirSync, readFileSync } from "node:fs";
import { join, resolve } from "node:path";

/** They are in style sheets, in pictures and in the service worker, where no bundle of the app names them. */
const unseen = [
  "@fontsource-variable/nunito",
  "@iconify-json/material-symbols",
  "tailwindcss",
  "workbox-core",
  "workbox-precaching",
  "workbox-routing",
];
const folders = new Set(unseen.map((name) => resolve("node_modules", name)));

/** Some packages only name their licence. Its words stand in others, below the name of their own author. */
const samples = { MIT: "react", "Apache-2.0": "pdfjs-dist" };
const owners = { "onnxruntime-common": "Microsoft Corporation", "onnxruntime-web": "Microsoft Corporation" };

/** Sees which packages the page is made of, and each of its workers. */
export const findPackages = {
  name: "find-packages",
  generateBundle(_options, bundle) {
    for (const { moduleIds = [] } of Object.values(bundle))
      for (const id of moduleIds) {
        const [folder] = /^.*\/node_modules\/(?:@[^/]+\/)?[^/]+/.exec(id) ?? [];
        if (folder) folders.add(resolve(folder));
      }
  },
};

/** Brings along what the authors of these packages ask for: their names, and under which licence they gave them. */
export const writeLicenses = {
  name: "write-licenses",
  generateBundle() {
    const source = [...folders]
      .sort()
      .map(noticeOf)
      .join(`\n\n${"=".repeat(60)}\n\n`);
    this.emitFile({ type: "asset", fileName: "licenses.txt", source });
  },
};

function noticeOf(folder) {
  const { name, version, license, author } = JSON.parse(readFileSync(join(folder, "package.json"), "utf8"));
  const owner = owners[name] ?? author?.name ?? author ?? `the authors of ${name}`;
  const sample = samples[license];
  const text =
    textsIn(folder) ||
    (sample && textsIn(resolve("node_modules", sample)).replace(/^Copyright .*$/m, `Copyright (c) ${owner}`));
  return [
    `${name} ${version} (${license})`,
    `https://www.npmjs.com/package/${name}/v/${version}`,
    "",
    text,
  ].join("\n");
}

const textsIn = (folder) =>
  readdirSync(folder)
    .filter((file) => /^(?:licen[sc]e|copying|notice)(?:\.(?:md|txt))?$/i.test(file))
    .map((file) => readFileSync(join(folder, file), "utf8").trim())
    .join("\n\n");
