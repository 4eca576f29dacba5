import { existsSync, readdirSync, readFileSync } from "node:fs";
import { dirname, join, normalize } from "node:path";

// No two folders may import each other, also not by way of a third: so each can be read, and changed, without the ones
// above it. Tests may look anywhere.
const extensions = ["", ".ts", ".tsx"];
const importPath = /(?:from|import|import\()\s*["'](\.[^"'?]+)/g;

const sources = ["src", "server"]
  .filter((folder) => existsSync(folder))
  .flatMap((folder) => readdirSync(folder, { recursive: true }).map((file) => join(folder, file)))
  .filter((file) => /(?<!\.test|\.d)\.tsx?$/.test(file));

/** Folder → the folders that it imports, each with one import as an example. */
const uses = new Map();
for (const file of sources) {
  const folder = dirname(file);
  for (const [, path] of readFileSync(file, "utf8").matchAll(importPath)) {
    const target = normalize(join(folder, path));
    const found = extensions.map((extension) => target + extension).find((name) => sources.includes(name));
    if (!found || dirname(found) === folder) continue;
    if (!uses.has(folder)) uses.set(folder, new Map());
    uses.get(folder).set(dirname(found), `${file} imports ${found}`);
  }
}

const done = new Set();
function findCircle(folder, path) {
  if (path.includes(folder)) return [...path.slice(path.indexOf(folder)), folder];
  if (done.has(folder)) return undefined;
  for (const next of uses.get(folder)?.keys() ?? []) {
    const circle = findCircle(next, [...path, folder]);
    if (circle) return circle;
  }
  done.add(folder);
  return undefined;
}

for (const folder of uses.keys()) {
  const circle = findCircle(folder, []);
  if (!circle) continue;
  console.error(`These folders import each other:\n  ${circle.join("\n  → ")}\nfor example:`);
  for (const [index, from] of circle.slice(0, -1).entries())
    console.error(`  ${uses.get(from).get(circle[index + 1])}`);
  process.exit(1);
}
console.log(`${uses.size} folders, no circle.`);
