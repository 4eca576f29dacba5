import { parseArgs } from "node:util";
import { askServer, fail } from "./askServer.mjs";

// For whoever runs the server: reads what learners have written, answers, and sends notices.
const help = `npm run support -- list [--status pending]
npm run support -- show 12
npm run support -- answer 12 "Thank you, this is mended now." [--name Lin]
npm run support -- status 12 closed
npm run support -- password anna        (who has forgotten it gets a new one)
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
  password: { do: "password", username: first },
  notice: { do: "notice", title: first, content: second, username: options.username },
};
const command = commands[what];

if (!command) fail(help);
console.log(await askServer("support", command));
