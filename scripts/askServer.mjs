import { readFileSync } from "node:fs";
import { join } from "node:path";

export function fail(message) {
  console.error(message);
  process.exit(1);
}

const { PORT = "4173", HOST = "localhost", DATA_FOLDER = "data" } = process.env;
const address = `http://${HOST === "0.0.0.0" ? "localhost" : HOST}:${PORT}`;

function readKey() {
  try {
    return readFileSync(join(DATA_FOLDER, "operator.secret"), "utf8").trim();
  } catch {
    return fail(
      `There is no key in the folder "${DATA_FOLDER}". Start the server first, or name its folder in DATA_FOLDER.`,
    );
  }
}

/**
 * Has the running server do something, since it alone may open the database; a key in its data folder proves that the
 * caller runs it. Gives what there is to print, and ends the script where that fails.
 */
export async function askServer(subject, command) {
  const headers = { "X-Operator-Key": readKey(), "Accept-Language": "en" };
  const url = `${address}/api/v1/${subject}/command`;
  const answer = await fetch(url, { method: "POST", headers, body: JSON.stringify(command) })
    .then((response) => response.json())
    .catch((error) =>
      fail(`The server at ${address} does not answer: ${error.cause?.message ?? error.message}`),
    );
  if (answer.code !== 0) return fail(answer.message);
  // Pictures that somebody can open from here.
  return answer.data.lines.map((line) => line.replace(/^\/uploads\//, `${address}$&`)).join("\n");
}
