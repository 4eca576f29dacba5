/** Puts a card's texts in the places that are named for them. A field that the card lacks leaves its place empty. */
export function fillPromptPlaceholders(template: string, values: ReadonlyMap<string, string>): string {
  return template.replace(/\{\{([^}]+)\}\}/g, (place, name: string) =>
    name.trim() ? (values.get(name.trim()) ?? "") : place,
  );
}
