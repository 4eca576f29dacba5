/** A part of a card template: a tag, or the text between two tags. */
export interface TemplateTag {
  readonly kind: keyof typeof signs | "text" | "delimiters";
  /** The content of the tag, without its sign and the spaces around it. For a text, the text itself. */
  readonly value: string;
  /** The part as written. Joined, the parts are the template. */
  readonly source: string;
}

const signs = {
  replacement: "",
  openConditional: "#",
  openNegated: "^",
  closeConditional: "/",
  comment: "!",
} as const;

/** The characters before and after each tag. A template may start with a line that changes them. */
export interface TagDelimiters {
  readonly open: string;
  readonly close: string;
}

const usualDelimiters: TagDelimiters = { open: "{{", close: "}}" };
const ownDelimiters = /^\s*\{\{=(.+?)\s+(.+?)=\}\}\n?/;

export function delimitersOf(template: string): TagDelimiters {
  const [, open, close] = ownDelimiters.exec(template) ?? [];
  return open && close ? { open, close } : usualDelimiters;
}

/**
 * Splits a template into its tags and the texts between them. Cards, the editor and the renaming of fields
 * all use it. Tags in HTML comments are text.
 */
export function findTemplateTags(template: string): TemplateTag[] {
  const tags: TemplateTag[] = [];
  const { open, close } = delimitersOf(template);
  const [head = ""] = ownDelimiters.exec(template) ?? [];
  if (head) tags.push({ kind: "delimiters", value: "", source: head });

  const indexAfter = (position: number, text: string) => {
    const index = template.indexOf(text, position);
    return index < 0 ? template.length : index;
  };
  let position = head.length;
  let textStart = position;
  let comment = -1;
  const addText = (end: number) => {
    const source = template.slice(textStart, end);
    if (source) tags.push({ kind: "text", value: source, source });
  };
  while (position < template.length) {
    const start = indexAfter(position, open);
    if (comment < position) comment = indexAfter(position, "<!--");
    const commentEnd = comment < start ? template.indexOf("-->", comment + 4) : -1;
    if (commentEnd >= 0) {
      position = commentEnd + 3;
      continue;
    }
    const end = template.indexOf(close, start + open.length);
    if (end < 0) break;
    addText(start);
    position = end + close.length;
    if (close.endsWith("}") && template[position] === "}") position += 1;
    textStart = position;
    const content = template.slice(start + open.length, end);
    tags.push({ ...readContent(content), source: template.slice(start, position) });
  }
  addText(template.length);
  return tags;
}

function readContent(tag: string): Pick<TemplateTag, "kind" | "value"> {
  const content = tag.replace(/^\{+/, "").trim();
  for (const kind of ["openConditional", "openNegated", "closeConditional", "comment"] as const)
    if (content.startsWith(signs[kind])) return { kind, value: content.slice(1).trim() };
  return { kind: "replacement", value: content };
}

export function writeTag(
  kind: keyof typeof signs,
  value: string,
  { open, close }: TagDelimiters = usualDelimiters,
): string {
  return `${open}${signs[kind]}${value}${close}`;
}

/** Renames fields in a template. The keys of `newNames` are the old names. Two fields may swap names. */
export function renameFieldsInTemplate(template: string, newNames: ReadonlyMap<string, string>): string {
  if (newNames.size === 0) return template;
  const delimiters = delimitersOf(template);
  return findTemplateTags(template)
    .map(({ kind, value, source }) => {
      if (kind === "text" || kind === "delimiters" || kind === "comment") return source;
      // Filters precede the name: "text:hint:Front", "tts en_US voices=A:Front".
      const nameStart = kind === "replacement" ? value.lastIndexOf(":") + 1 : 0;
      const newName = newNames.get(value.slice(nameStart).trim());
      return newName === undefined ? source : writeTag(kind, value.slice(0, nameStart) + newName, delimiters);
    })
    .join("");
}
