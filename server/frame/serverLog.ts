function write(level: "log" | "error", message: string, error?: unknown) {
  const time = new Date().toISOString();
  console[level](
    error === undefined ? `${time} ${message}` : `${time} ${message}:`,
    ...(error ? [error] : []),
  );
}

/** To the console of whoever runs the server. Never what somebody sent: it may hold a password. */
export const serverLog = {
  info: (message: string) => write("log", message),
  error: (message: string, error?: unknown) => write("error", message, error),
};
