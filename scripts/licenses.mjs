import { readdirSync, readFileSync } from "node:fs";
import { join, resolve } from "node:path";

/**
 * These packages are in style sheets, pictures and the service worker, so the app's bundles do not list them.
 */
const unlistedPackages = [
  "@fontsource-variable/nunito",
  "@iconify-json/material-symbols",
  "tailwindcss",
  "workbox-core",
  "workbox-precaching",
  "workbox-routing",
];
const folders = new Set(unlistedPackages.map((name) => resolve("node_modules", name)));

/**
 * Some packages only name their licence. Its text is taken from another package, with the name of their
 * author.
 */
const samples = { MIT: "react", "Apache-2.0": "pdfjs-dist" };
const owners = { "onnxruntime-common": "Microsoft Corporation", "onnxruntime-web": "Microsoft Corporation" };

/** Collects the packages that are in the page and in each of its workers. */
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

/** Writes the licences of these packages, with the names of their authors, as the licences require. */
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
