/** Called when the phone's own voice is needed but missing. `connectSpeech` sets it to inform the learner. */
export const systemVoiceMissing: { tell: () => Promise<void> } = { tell: async () => {} };
