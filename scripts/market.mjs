import { existsSync, readdirSync, readFileSync, statSync } from "node:fs";
import { join, resolve } from "node:path";
import { askServer, fail, readCommand, tryServer } from "./askServer.mjs";

// For operators: adds decks to the market, removes them, and answers reports.
const help = `npm run market decks                     (with their numbers)
npm run market categories
npm run market add french.vpack physics.apkg folder/
npm run market remove 12
npm run market creators
npm run market creator lin.txt
npm run market reports
npm run market answer 3 resolved "The deck is gone. Thank you."      (or: rejected)

Packages (.vpack, .apkg or .colpkg) are exported by other programs, not by this app. A package replaces an older one
with the same name and creator.

Files beside a package describe it: french.jpg (or .png, .webp, .svg) is its cover, and french.txt has its properties.
All lines are optional. With a language (en or zh), only learners who read that language are offered the deck:
name: French for the road
description: 300 words for travellers
category: Languages
creator: Lin
tags: french, travel
language: en
recommended: yes
badge: 新品
badge in English: New

Creators have a text file with a picture beside it: lin.txt and lin.jpg. Only the name is required. A missing line
leaves its property unchanged, an empty one deletes it. Texts can be repeated in English, like "name in English":
name: 林老师
name in English: Ms. Lin
title: 语言老师
about: 教日语和英语十五年
badge: 年度创作者
email: lin@example.org
website: https://example.org
verified: yes`;

const isPackage = /\.(vpack|apkg|colpkg)$/i;

const packagesIn = (path) => {
  if (!existsSync(path)) fail(`The file "${path}" does not exist`);
  if (!statSync(path).isDirectory()) return [path];
  const names = readdirSync(path).filter((name) => isPackage.test(name));
  if (names.length === 0) fail(`There is no deck package in "${path}"`);
  return names.map((name) => join(path, name));
};

/** Reads lines such as "Name in English: Lin" as `"name in english": "Lin"`. */
const readLines = (file) =>
  Object.fromEntries(
    readFileSync(file, "utf8")
      .split(/\r?\n/)
      .filter((line) => line.trim())
      .map((line) => {
        const [, key = line, value = ""] = line.match(/^([^:：]*)[:：](.*)$/) ?? [];
        return [key.trim().toLowerCase(), value.trim()];
      }),
  );

const pictureBeside = (file) =>
  [".jpg", ".png", ".webp", ".svg"].map((end) => file.replace(/\.\w+$/, end)).find(existsSync);

/** The names of the lines, and the properties that they set. */
const deckLines = {
  name: "name",
  description: "description",
  category: "category",
  creator: "publisher",
  tags: "tags",
  language: "language",
  recommended: "isRecommended",
  badge: "badge",
  "badge in english": "badge_en",
};

function readAbout(file) {
  if (!existsSync(file)) return {};
  const about = {};
  for (const [line, value] of Object.entries(readLines(file))) {
    const key = deckLines[line];
    if (!key) fail(`${file}: "${line}" is not a property of a deck`);
    if (value) about[key] = value;
  }
  const { tags, isRecommended } = about;
  return { ...about, tags: tags?.split(/\s*[,，]\s*/), isRecommended: isRecommended === "yes" };
}

async function add(paths) {
  const decks = paths.flatMap(packagesIn).map((path) => {
    const file = resolve(path);
    return { file, cover: pictureBeside(file), about: readAbout(file.replace(isPackage, ".txt")) };
  });
  for (const { file, ...beside } of decks) {
    const answer = await tryServer("market", { do: "add", file, ...beside });
    if (answer.text) console.log(answer.text);
    else {
      console.error(`${file}: ${answer.error}`);
      process.exitCode = 1;
    }
  }
}

const creatorLines = {
  title: "title",
  about: "bio",
  badge: "badge",
  email: "contact_email",
  website: "website",
};

async function saveCreator(path) {
  const file = resolve(path);
  if (!existsSync(file)) fail(`The file "${path}" does not exist`);
  const { name, verified, ...lines } = readLines(file);
  if (!name) fail(`"${path}" has no line "name: …"`);
  const about = verified === undefined ? {} : { is_verified: verified === "yes" };
  for (const [line, value] of Object.entries(lines)) {
    const [, own, english] = line.match(/^(\w+)( in english)?$/) ?? [];
    const key = own === "name" && english ? "name" : creatorLines[own];
    if (!key || (english && ["email", "website"].includes(own)))
      fail(`"${line}" is not a property of a creator`);
    about[english ? `${key}_en` : key] = value;
  }
  console.log(await askServer("market", { do: "creator", name, picture: pictureBeside(file), about }));
}

if (process.argv[2] === "creator" && process.argv.length === 4) await saveCreator(process.argv[3]);
else if (process.argv[2] === "add" && process.argv.length > 3) await add(process.argv.slice(3));
else {
  const command = readCommand(help, {
    decks: [],
    categories: [],
    remove: ["id"],
    creators: [],
    creator: ["file.txt"],
    reports: [],
    answer: ["id", "status", "note"],
  });
  console.log(await askServer("market", command));
}
