/** Replaces placeholders by a note's texts. A placeholder for a field that the note lacks becomes empty. */
export function fillPromptPlaceholders(template: string, values: ReadonlyMap<string, string>): string {
  return template.replace(/\{\{([^}]+)\}\}/g, (place, name: string) =>
    name.trim() ? (values.get(name.trim()) ?? "") : place,
  );
}
