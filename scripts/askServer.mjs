import { constants, existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { describeForeignOwner } from "./folderOwner.mjs";

export function fail(message) {
  console.error(message);
  process.exit(1);
}

const port = process.env.PORT || "4173";
const host = process.env.HOST || "localhost";
const dataFolder = process.env.DATA_FOLDER || "data";
const isEverywhere = host === "0.0.0.0" || host === "::";
const address = `http://${isEverywhere ? "localhost" : host.includes(":") ? `[${host}]` : host}:${port}`;

function readKey() {
  const error = describeForeignOwner(dataFolder, constants.X_OK);
  if (error) fail(`${error} It contains the server's key. Run this as the owner of the folder, or as root.`);
  const file = join(dataFolder, "operator.secret");
  const key = existsSync(file) && readFileSync(file, "utf8").trim();
  return (
    key ||
    fail(
      `The folder "${dataFolder}" has no operator key. Start the server first, or set DATA_FOLDER to its data folder.`,
    )
  );
}

/**
 * Reads a command and its arguments. There are no options, since npm would take them for itself. Too many
 * arguments are an error: of a text without quotes, only the first word would be used.
 */
export function readCommand(help, commands) {
  const [what, ...values] = process.argv.slice(2);
  if (!Object.hasOwn(commands, what ?? "")) return fail(help);
  const names = commands[what];
  const requiredNames = names.filter((name) => !name.endsWith("?"));
  if (values.length > names.length) {
    return fail(
      `Unexpected argument "${values[names.length]}". Put a text of several words in quotes.\n\n${help}`,
    );
  }
  if (values.length < requiredNames.length)
    return fail(`"${what}" needs: ${requiredNames.join(", ")}\n\n${help}`);
  const words = values.map((word, place) => [names[place].replace("?", ""), word]);
  return { do: what, ...Object.fromEntries(words) };
}

/**
 * Sends a command to the running server, since only that process may open the database. A key in its data
 * folder proves that the caller operates it. Returns the `text` to print, or the `error`.
 */
export async function tryServer(subject, command) {
  const headers = { "X-Operator-Key": readKey(), "Accept-Language": "en" };
  const url = `${address}/api/v1/${subject}/command`;
  const answer = await fetch(url, { method: "POST", headers, body: JSON.stringify(command) })
    .then((response) => response.json())
    .catch((error) =>
      fail(`No response from the server at ${address}: ${error.cause?.message ?? error.message}`),
    );
  if (answer.code !== 0) return { error: answer.message };
  // Full URLs, so that pictures can be opened from here.
  const text = answer.data.lines.map((line) => line.replace(/^\/uploads\//, `${address}$&`)).join("\n");
  return { text: text || "Nothing found." };
}

/** Like `tryServer`, but an error ends the script. */
export async function askServer(subject, command) {
  const { text, error } = await tryServer(subject, command);
  return text ?? fail(error);
}
