import { constants, existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { foreignFolder } from "./folderOwner.mjs";

export function fail(message) {
  console.error(message);
  process.exit(1);
}

const { PORT = "4173", HOST = "localhost", DATA_FOLDER = "data" } = process.env;
const isEverywhere = HOST === "0.0.0.0" || HOST === "::";
const address = `http://${isEverywhere ? "localhost" : HOST.includes(":") ? `[${HOST}]` : HOST}:${PORT}`;

function readKey() {
  const trouble = foreignFolder(DATA_FOLDER, constants.X_OK);
  if (trouble) fail(`${trouble} The key of the server lies there: do this as its owner, or as root.`);
  const file = join(DATA_FOLDER, "operator.secret");
  const key = existsSync(file) && readFileSync(file, "utf8").trim();
  return (
    key ||
    fail(
      `There is no key in the folder "${DATA_FOLDER}". Start the server first, or name its folder in DATA_FOLDER.`,
    )
  );
}

/**
 * Reads a command and the words that belong to it. There are no options, which npm would keep for itself, and no word
 * too many: of a text without quotes, only the first one would arrive.
 */
export function readCommand(help, commands) {
  const [what, ...given] = process.argv.slice(2);
  if (!Object.hasOwn(commands, what ?? "")) return fail(help);
  const names = commands[what];
  const needed = names.filter((name) => !name.endsWith("?"));
  if (given.length > names.length) {
    return fail(
      `"${given[names.length]}" is one word too many. Put a text of several words in quotes.\n\n${help}`,
    );
  }
  if (given.length < needed.length) return fail(`"${what}" needs: ${needed.join(", ")}\n\n${help}`);
  const words = given.map((word, place) => [names[place].replace("?", ""), word]);
  return { do: what, ...Object.fromEntries(words) };
}

/**
 * Has the running server do something, since it alone may open the database; a key in its data folder proves that the
 * caller runs it. Gives the `text` to print, or what the `trouble` is.
 */
export async function tryServer(subject, command) {
  const headers = { "X-Operator-Key": readKey(), "Accept-Language": "en" };
  const url = `${address}/api/v1/${subject}/command`;
  const answer = await fetch(url, { method: "POST", headers, body: JSON.stringify(command) })
    .then((response) => response.json())
    .catch((error) =>
      fail(`The server at ${address} does not answer: ${error.cause?.message ?? error.message}`),
    );
  if (answer.code !== 0) return { trouble: answer.message };
  // Pictures that somebody can open from here.
  const text = answer.data.lines.map((line) => line.replace(/^\/uploads\//, `${address}$&`)).join("\n");
  return { text: text || "There is nothing." };
}

/** The same, where a refusal ends the script. */
export async function askServer(subject, command) {
  const { text, trouble } = await tryServer(subject, command);
  return text ?? fail(trouble);
}
