/** `notify` is called when the phone's own voice is needed but missing. `connectSpeech` sets it. */
export const systemVoiceMissing: { notify: () => Promise<void> } = { notify: async () => {} };
