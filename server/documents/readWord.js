import mammoth from "mammoth";
import { openZip } from "./openZip.js";
import { readHtml } from "./readHtml.js";

export async function* readWord(bytes) {
  const zip = await openZip(bytes);
  const { value } = await mammoth.convertToHtml(
    { file: { exists: zip.has, read: async (name) => withFormulas(await zip.text(name)) } },
    {
      convertImage: mammoth.images.imgElement(async () => ({ src: "" })),
      // Omits the table of contents: its page numbers mean nothing here.
      styleMap: ["p[style-name^='toc '] => !"],
    },
  );
  await zip.close();
  // `x^(2)` becomes `x^2`.
  yield* readHtml(value.replace(/([_^])\((.)\)/g, "$1$2"));
}

/** Operators that replace the layout of a formula: a fraction becomes `(a)/(b)`. */
const formulaSigns = {
  "<m:num>": "(",
  "</m:num>": ")/",
  "<m:den>": "(",
  "</m:den>": ")",
  "<m:sub>": "_(",
  "</m:sub>": ")",
  "<m:sup>": "^(",
  "</m:sup>": ")",
  "<m:d>": "(",
  "</m:d>": ")",
  "<m:rad>": "√(",
  "</m:rad>": ")",
};

/** Turns formulas into text. mammoth ignores their elements. */
function withFormulas(xml) {
  const run = (text) => `<w:r><w:t xml:space="preserve">${text}</w:t></w:r>`;
  return xml
    .replace(/<m:naryPr>(?!<m:chr )/g, () => run("∫"))
    .replace(/<m:t(?: [^<>]*)?>([^<]*)<\/m:t>|<m:chr m:val="([^"]*)"\s?\/>/g, (_, text, sign) =>
      run(text ?? sign),
    )
    .replace(/<\/?m:[^<>]*>/g, (tag) => (formulaSigns[tag] ? run(formulaSigns[tag]) : ""));
}
