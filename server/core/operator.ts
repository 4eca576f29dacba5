import { timingSafeEqual } from "node:crypto";
import { apiCodes } from "../../src/core/net/contract/endpoint";
import { readSecret } from "../settings/secrets";
import type { Settings } from "../settings/settings";
import type { Caller } from "./Api";
import { Refusal } from "./Refusal";

/** The key of the operator's scripts. Only users who can read the data folder can run them. */
export const readOperatorKey = ({ dataFolder }: Settings) => readSecret(dataFolder, "operator");

export const operatorHeader = "X-Operator-Key";

export function checkOperator(settings: Settings, { header }: Caller) {
  const key = Buffer.from(readOperatorKey(settings));
  const sentKey = Buffer.from(header(operatorHeader) ?? "");
  if (key.length === sentKey.length && timingSafeEqual(key, sentKey)) return;
  const text = { zh: "没有权限", en: "This requires the server's operator key" };
  throw new Refusal(apiCodes.forbidden, text, { status: 403 });
}

/**
 * Makes lines with learners' texts safe to print. Control characters could send commands to the terminal, and
 * a line break could fake a line of the script, so further lines are indented.
 */
export const sanitizeLines = (lines: readonly string[]): string[] =>
  lines.map((line) => line.replace(/[^\P{Cc}\n]/gu, " ").replaceAll("\n", "\n    "));
