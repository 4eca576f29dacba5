import { existsSync, readdirSync, readFileSync, statSync } from "node:fs";
import { join, resolve } from "node:path";
import { askServer, fail, readCommand, tryServer } from "./askServer.mjs";

// For whoever runs the server: puts decks into the market, takes them out, and answers reports.
const help = `npm run market decks                     (with their numbers)
npm run market categories
npm run market add french.vpack physics.apkg folder/
npm run market remove 12
npm run market reports
npm run market answer 3 resolved "The deck is gone. Thank you."      (or: rejected)

Packages come from other programs that export decks, as .vpack, .apkg or .colpkg: this app makes none. A new one takes
the place of an older one of the same name by the same creator.

What stands beside a package goes with it: french.jpg (or .png, .webp, .svg) is its cover, and french.txt says, each on a
line of its own and as far as you like:
name: French for the road
description: 300 words for travellers
category: Languages
creator: Lin
tags: french, travel
recommended: yes`;

const isPackage = /\.(vpack|apkg|colpkg)$/i;

const packagesIn = (path) => {
  if (!existsSync(path)) fail(`There is no file "${path}"`);
  if (!statSync(path).isDirectory()) return [path];
  const names = readdirSync(path).filter((name) => isPackage.test(name));
  if (names.length === 0) fail(`There is no deck package in "${path}"`);
  return names.map((name) => join(path, name));
};

function readAbout(file) {
  if (!existsSync(file)) return {};
  const lines = readFileSync(file, "utf8").split(/\r?\n/);
  const said = Object.fromEntries(
    lines.flatMap((line) => {
      const [, key, value] = line.match(/^\s*(\w+)\s*[:：]\s*(.+?)\s*$/) ?? [];
      return key ? [[key.toLowerCase(), value]] : [];
    }),
  );
  const { name, description, category, creator: publisher, tags, recommended } = said;
  return {
    ...{ name, description, category, publisher },
    tags: tags?.split(/\s*[,，]\s*/),
    isRecommended: recommended === "yes",
  };
}

async function add(paths) {
  for (const file of paths.flatMap(packagesIn).map((path) => resolve(path))) {
    const beside = (end) => file.replace(isPackage, end);
    const cover = [".jpg", ".png", ".webp", ".svg"].map(beside).find(existsSync);
    const answer = await tryServer("market", { do: "add", file, cover, about: readAbout(beside(".txt")) });
    if (answer.text) console.log(answer.text);
    else {
      console.error(`${file}: ${answer.trouble}`);
      process.exitCode = 1;
    }
  }
}

if (process.argv[2] === "add" && process.argv.length > 3) await add(process.argv.slice(3));
else {
  const command = readCommand(help, {
    decks: [],
    categories: [],
    remove: ["id"],
    reports: [],
    answer: ["id", "status", "note"],
  });
  console.log(await askServer("market", command));
}
