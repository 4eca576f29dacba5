import { askServer, readCommand } from "./askServer.mjs";

// For operators: reads what learners have written, answers, and sends notices.
const help = `npm run support list [pending]
npm run support show 12
npm run support answer 12 "Thank you, this is fixed now."
npm run support answer-as Lin 12 "Thank you, this is fixed now."
npm run support status 12 closed        (or pending, processing, replied, resolved)
npm run support forget 12               (deletes a ticket with its answers)
npm run support password anna           (sets a new password, and prints it)
npm run support delete anna             (deletes an account with all its data)
npm run support notice anna "A title" "A text"
npm run support notice-all "A title" "A text for all learners"
npm run support take-back 34            (deletes a notice)`;

const { do: what, ...words } = readCommand(help, {
  list: ["status?"],
  show: ["id"],
  answer: ["id", "content"],
  "answer-as": ["name", "id", "content"],
  status: ["id", "status"],
  forget: ["id"],
  password: ["username"],
  delete: ["username"],
  notice: ["username", "title", "content"],
  "notice-all": ["title", "content"],
  "take-back": ["id"],
});
console.log(await askServer("support", { do: what === "answer-as" ? "answer" : what, ...words }));
