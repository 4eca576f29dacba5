/**
 * Logs to the operator's console. Never log what users sent: it may be a password. That is why only the stack
 * of an error is printed. The error object of a failed query also has its values.
 */
export const serverLog = {
  info: (message: string) => console.log(`${new Date().toISOString()} ${message}`),
  error: (message: string, error: unknown) =>
    console.error(`${new Date().toISOString()} ${message}: ${error instanceof Error ? error.stack : error}`),
};
