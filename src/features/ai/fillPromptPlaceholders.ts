/**
 * Replaces placeholders by a note's texts. A placeholder for a field that the note lacks becomes empty. A prompt
 * without any of the texts, such as "Tell it as a story", is followed by all of them. Otherwise, the AI would not
 * know the card, and learners would pay for an answer about nothing.
 */
export function fillPromptPlaceholders(template: string, values: ReadonlyMap<string, string>): string {
  let hasText = false;
  const question = template.replace(/\{\{([^}]+)\}\}/g, (place, name: string) => {
    if (!name.trim()) return place;
    const text = values.get(name.trim()) ?? "";
    hasText ||= text !== "";
    return text;
  });
  // Some fields have several names.
  return hasText ? question : [question, ...new Set(values.values())].filter(Boolean).join("\n");
}
