import { escapeHtml, replaceTags } from "../../core/text/html";
import { compareTypedAnswer } from "./compareTypedAnswer";
import { inputIndex, typedTextAt } from "./joinTypedTexts";
import { renderClozeField, renderClozeOnly } from "./renderClozeField";
import type { TemplateRenderContext } from "./renderTemplate";

interface FilteredField {
  value: string;
  /** Innermost first. */
  filters: readonly string[];
  /** The field's name. */
  key: string;
  context: TemplateRenderContext;
}

export function applyTemplateFilters({ value, filters, key, context }: FilteredField): string {
  if (filters.includes("type") && filters.includes("cloze")) {
    const others = filters.filter((filter) => !["type", "cloze", "cloze-only"].includes(filter));
    const typed = renderClozeField(value, context, { typeIn: true });
    return others.reduce((html, filter) => applyFilter(html, filter, key, context), typed);
  }
  return filters.reduce((html, filter) => applyFilter(html, filter, key, context), value);
}

/** Unknown filters change nothing. */
function applyFilter(value: string, filter: string, key: string, context: TemplateRenderContext): string {
  switch (filter) {
    case "cloze":
      return renderClozeField(value, context, { typeIn: isTypedInto(context) });
    case "cloze-only":
      return renderClozeOnly(value, context);
    case "text":
      return replaceTags(value, "");
    case "type":
      return context.questionHtml === undefined
        ? typeInBox(key)
        : compareTypedAnswer(
            value,
            typedTextAt(inputIndex(fieldMark(key), context.questionHtml), context.typedAnswer),
          );
    case "hint":
      return hint(value.trim(), key);
    case "kanji":
      return readWords(value, "$1");
    case "kana":
      return readWords(value, "$2");
    case "furigana":
      return readWords(value, "<ruby>$1<rt>$2</rt></ruby>");
    default:
      return filter.startsWith("tts") ? speech(value.trim(), filter) : value;
  }
}

/** On the answer side, a cloze field shows the comparison if the question side had input fields. */
function isTypedInto({ questionHtml, typedAnswer }: TemplateRenderContext): boolean {
  return questionHtml !== undefined && (!!typedAnswer || questionHtml.includes("cloze-typeans"));
}

const fieldMark = (field: string) => ` data-field="${escapeHtml(field)}"`;

function typeInBox(field: string): string {
  return `<input type="text" id="typeans"${fieldMark(field)} data-field-name="${escapeHtml(field)}" />`;
}

function hint(value: string, field: string): string {
  return value
    ? `<a class="hint" href="#">Show ${field}</a><div class="hint" style="display:none">${value}</div>`
    : "";
}

/** A Japanese word with its reading, "昨日[きのう]". The space before it only marks where the word begins. */
const wordWithReading = /(?:^| |(?<=[>\]]))([^ >[\]]+)\[(?!sound:|anki:)([^[\]]+)\]/g;

const readWords = (value: string, part: string) =>
  value.replaceAll("&nbsp;", " ").replace(wordWithReading, part);

/** Wraps the value in a speech tag. The filter looks like `tts en_US voices=A speed=1.2`. */
function speech(value: string, filter: string): string {
  if (!value) return "";
  const attributes: string[] = [];
  let hasLanguage = false;
  for (const word of filter.split(/\s+/).slice(1)) {
    const [name = "", setting, ...more] = word.split("=");
    if (setting === undefined && !hasLanguage) {
      hasLanguage = true;
      attributes.unshift(`lang="${word}"`);
    } else {
      const isPair = setting !== undefined && more.length === 0;
      attributes.push(isPair ? `${name}="${setting.replace(/["']/g, "")}"` : word);
    }
  }
  return `[anki:tts${attributes.map((attribute) => ` ${attribute}`).join("")}]${value}[/anki:tts]`;
}
