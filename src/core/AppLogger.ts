import { localTime } from "./text/localTime";

const levelWords = {
  verbose: "VERBOSE",
  debug: "DEBUG",
  info: "INFO",
  warning: "WARN",
  error: "ERROR",
} as const;

export type LogLevel = keyof typeof levelWords;

export interface LogEntry {
  level: LogLevel;
  message: string;
  /** Epoch milliseconds. */
  at: number;
  error?: unknown;
}

const consoleMethods = {
  verbose: "debug",
  debug: "debug",
  info: "info",
  warning: "warn",
  error: "error",
} as const satisfies Record<LogLevel, keyof Console>;

export function logText({ level, message, at, error }: LogEntry): string {
  const lines = [`[${levelWords[level]}][${localTime(at)}] ${message}`];
  if (error !== undefined) lines.push(`Error: ${error}`);
  if (error instanceof Error && error.stack) lines.push("StackTrace:", error.stack);
  return lines.join("\n");
}

function log(level: LogLevel, message: string, error?: unknown) {
  console[consoleMethods[level]](logText({ level, message, at: Date.now(), error }));
}

/** Writes only to the console: what a learner studies must not end up in a file. */
export const AppLogger = {
  log,
  debug: (message: string) => log("debug", message),
  info: (message: string) => log("info", message),
  warning: (message: string, error?: unknown) => log("warning", message, error),
  error: (message: string, error?: unknown) => log("error", message, error),
};
