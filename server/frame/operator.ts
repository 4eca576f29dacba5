import { timingSafeEqual } from "node:crypto";
import { apiCodes } from "../../src/core/net/contract/endpoint";
import { readSecret } from "../settings/secrets";
import type { Settings } from "../settings/settings";
import type { Caller } from "./Api";
import { Refusal } from "./Refusal";

/** What the scripts beside the server prove themselves with: it lies in the data folder, for those who may read that. */
export const readOperatorKey = ({ dataFolder }: Settings) => readSecret(dataFolder, "operator");

export const operatorHeader = "X-Operator-Key";

export function checkOperator(settings: Settings, { header }: Caller) {
  const key = Buffer.from(readOperatorKey(settings));
  const given = Buffer.from(header(operatorHeader) ?? "");
  if (key.length === given.length && timingSafeEqual(key, given)) return;
  const text = { zh: "没有权限", en: "This needs the key of the server" };
  throw new Refusal(apiCodes.forbidden, text, { status: 403 });
}

/** What learners wrote stands in it, too. It must neither look like a line of ours nor tell the terminal what to do. */
export const linesToPrint = (lines: readonly string[]): string[] =>
  lines.map((line) => line.replace(/[^\P{Cc}\n]/gu, " ").replaceAll("\n", "\n    "));
