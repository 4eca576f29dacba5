/** What the learner has typed while the `sent` text was on its way. An edited text is returned whole. */
export const typedSince = (sent: string, now: string) =>
  now.startsWith(sent) ? now.slice(sent.length).trimStart() : now;
