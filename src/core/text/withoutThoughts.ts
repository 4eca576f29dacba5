/**
 * Models on a machine of one's own write down what they think before they answer, and some of them leave out where that
 * begins. While only thoughts are there, nothing is said.
 */
export function withoutThoughts(written: string): string {
  const hasBegun = /^\s*<think(?:ing)?>/.test(written);
  const end = /<\/think(?:ing)?>/.exec(written);
  if (!end) return hasBegun ? "" : written;
  // Somebody may have asked about these very words.
  const areExplained = !hasBegun && /<think(?:ing)?>/.test(written.slice(0, end.index));
  return areExplained ? written : written.slice(end.index + end[0].length).trimStart();
}
