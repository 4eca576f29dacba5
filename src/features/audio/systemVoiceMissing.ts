/** What happens when the phone's own voice is asked for and there is none; the app that has a screen says it. */
export const systemVoiceMissing: { tell: () => Promise<void> } = { tell: async () => {} };
