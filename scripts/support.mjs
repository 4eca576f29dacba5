import { readFileSync } from "node:fs";
import { join } from "node:path";
import { parseArgs } from "node:util";

// For whoever runs the server: reads what learners have written, answers, and sends notices. It asks the running server,
// which alone may open the database, and proves with a key in the data folder that it may.
const help = `npm run support -- list [--status pending]
npm run support -- show 12
npm run support -- answer 12 "Thank you, this is mended now." [--name Lin]
npm run support -- status 12 closed
npm run support -- notice "A title" "And what there is to say" [--username anna]`;

const {
  values: options,
  positionals: [what, first, second],
} = parseArgs({
  allowPositionals: true,
  options: { status: { type: "string" }, name: { type: "string" }, username: { type: "string" } },
});

const id = Number(first);
const commands = {
  list: { do: "list", status: options.status },
  show: { do: "show", id },
  answer: { do: "answer", id, content: second, name: options.name },
  status: { do: "status", id, status: second },
  notice: { do: "notice", title: first, content: second, username: options.username },
};
const command = commands[what];

function fail(message) {
  console.error(message);
  process.exit(1);
}

if (!command) fail(help);
const { PORT = "4173", HOST = "localhost", DATA_FOLDER = "data" } = process.env;
const address = `http://${HOST === "0.0.0.0" ? "localhost" : HOST}:${PORT}`;
let key = "";
try {
  key = readFileSync(join(DATA_FOLDER, "support.secret"), "utf8").trim();
} catch {
  fail(
    `There is no key in the folder "${DATA_FOLDER}". Start the server first, or name its folder in DATA_FOLDER.`,
  );
}
try {
  const response = await fetch(`${address}/api/v1/support/command`, {
    method: "POST",
    headers: { "X-Support-Key": key, "Accept-Language": "en" },
    body: JSON.stringify(command),
  });
  const { code, message, data } = await response.json();
  if (code !== 0) fail(`${message}\n\n${help}`);
  console.log(data.lines.join("\n"));
} catch (error) {
  fail(`The server at ${address} does not answer: ${error.cause?.message ?? error.message}`);
}
