import { existsSync, readdirSync, readFileSync } from "node:fs";
import { dirname, join, normalize } from "node:path";

// Finds folders that import each other, directly or through others. Without such cycles, each folder can be
// read and changed without those that use it. Tests may import anything.
const extensions = ["", ".ts", ".tsx"];
const importPath = /(?:from|import|import\()\s*["'](\.[^"'?]+)/g;

const sources = ["src", "server"]
  .filter((folder) => existsSync(folder))
  .flatMap((folder) => readdirSync(folder, { recursive: true }).map((file) => join(folder, file)))
  .filter((file) => /(?<!\.test|\.d)\.tsx?$/.test(file));

/** Maps each folder to the folders that it imports, each with one import as an example. */
const importsOf = new Map();
for (const file of sources) {
  const folder = dirname(file);
  for (const [, path] of readFileSync(file, "utf8").matchAll(importPath)) {
    const target = normalize(join(folder, path));
    const found = extensions.map((extension) => target + extension).find((name) => sources.includes(name));
    if (!found || dirname(found) === folder) continue;
    if (!importsOf.has(folder)) importsOf.set(folder, new Map());
    importsOf.get(folder).set(dirname(found), `${file} imports ${found}`);
  }
}

const checkedFolders = new Set();
function findCycle(folder, path) {
  if (path.includes(folder)) return [...path.slice(path.indexOf(folder)), folder];
  if (checkedFolders.has(folder)) return undefined;
  for (const next of importsOf.get(folder)?.keys() ?? []) {
    const cycle = findCycle(next, [...path, folder]);
    if (cycle) return cycle;
  }
  checkedFolders.add(folder);
  return undefined;
}

for (const folder of importsOf.keys()) {
  const cycle = findCycle(folder, []);
  if (!cycle) continue;
  console.error(`These folders import each other:\n  ${cycle.join("\n  → ")}\nfor example:`);
  for (const [index, from] of cycle.slice(0, -1).entries())
    console.error(`  ${importsOf.get(from).get(cycle[index + 1])}`);
  process.exit(1);
}
console.log(`${importsOf.size} folders, no import cycle.`);
