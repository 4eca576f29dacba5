import { askServer, readCommand } from "./askServer.mjs";

// For whoever runs the server: reads what learners have written, answers, and sends notices.
const help = `npm run support list [pending]
npm run support show 12
npm run support answer 12 "Thank you, this is fixed now."
npm run support answer-as Lin 12 "Thank you, this is fixed now."
npm run support status 12 closed
npm run support forget 12               (what somebody wrote, and the answers)
npm run support password anna           (who has forgotten it gets a new one)
npm run support delete anna             (the account, and all that the server knows of it)
npm run support notice anna "A title" "And what there is to say"
npm run support notice-all "A title" "And what there is to say to everybody"
npm run support take-back 34            (a notice)`;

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
