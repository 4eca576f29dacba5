/**
 * To the console of whoever runs the server. Never what somebody sent, which may be a password: so of an error only its
 * text, since those of the database carry the values of their query.
 */
export const serverLog = {
  info: (message: string) => console.log(`${new Date().toISOString()} ${message}`),
  error: (message: string, error: unknown) =>
    console.error(`${new Date().toISOString()} ${message}: ${error instanceof Error ? error.stack : error}`),
};
