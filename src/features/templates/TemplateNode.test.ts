import { expect, it } from "vitest";
import { buildStockNotetypes } from "../../core/db/setup/buildStockNotetypes";
import {
  composedNodes,
  parseTemplateNodes,
  serializeTemplateNodes,
  type TemplateNode,
  withInserted,
} from "./TemplateNode";

const fields = ["Front", "Back", "A", "Text"];
const parse = (template: string) => parseTemplateNodes(template, fields);

/** Abbreviates nodes: "field:hint:Front", "notEmpty:A(text)". */
const outline = (nodes: readonly TemplateNode[]): string[] =>
  nodes.map((node) => {
    if (node.kind === "condition") return `${node.condition}:${node.name}(${outline(node.children).join()})`;
    if (node.kind === "field") return ["field", node.filter, node.name].filter(Boolean).join(":");
    return node.kind === "variable" ? `variable:${node.name}` : node.kind;
  });

/** As in real decks. */
const templates: [template: string, outline: string[]][] = [
  ["{{Front}}\n\n<hr id=answer>\r\n{{ Back }}", ["field:Front", "text", "field:Back"]],
  ["{{FrontSide}} {{Tags}}{{{Front}}}", ["variable:FrontSide", "text", "variable:Tags", "field:Front"]],
  ["{{type:Back}}{{hint: Back}}{{cloze:Text}}", ["field:type:Back", "field:hint:Back", "field:cloze:Text"]],
  ["{{tts en_US voices=Apple_X speed=0.8:Front}}", ["locked"]],
  ["{{cloze-only:Text}}{{type:cloze:Text}}{{text:hint:Back}}", ["locked", "field:type:cloze:Text", "locked"]],
  ["{{# A }}x{{/ A }}{{^A}}{{Front}}{{/A}}", ["notEmpty:A(text)", "empty:A(field:Front)"]],
  ["{{#A}}1{{#A}}2{{/A}}3{{/A}}", ["notEmpty:A(text,notEmpty:A(text),text)"]],
  ["{{! note: keep }}<!-- {{Front}} -->", ["locked", "text"]],
  ["{{#A}}x{{Front}}{{/B}}{{/Front}}", ["locked", "text", "field:Front", "locked", "locked"]],
  ["{{=<% %>=}}\n<%Front%>{{Front}}", ["locked", "field:Front", "text"]],
  ["{{Front}}}<style>a{b:c}</style>{{unfinished", ["field:Front", "text"]],
  [" \n ", ["text"]],
  ["", []],
];

it.each(templates)("parses %j and writes it unchanged", (template, expected) => {
  const nodes = parse(template);
  expect(outline(nodes)).toEqual(expected);
  expect(serializeTemplateNodes(nodes)).toBe(template);
});

it("writes every built-in template unchanged", () => {
  for (const { flds, tmpls } of buildStockNotetypes())
    for (const text of tmpls.flatMap(({ qfmt, afmt }) => [qfmt, afmt]))
      expect(
        serializeTemplateNodes(
          parseTemplateNodes(
            text,
            flds.map((field) => field.name),
          ),
        ),
      ).toBe(text);
});

it("only changes the edited block", () => {
  const nodes = parse("{{ Front }}{{# A }}{{ Back }}{{ hint : Back }}{{/ A }}");
  const [, section] = nodes;
  if (section?.kind !== "condition") throw new Error("no condition");
  const [first, second] = section.children;
  const changed: TemplateNode = {
    ...section,
    children: [{ ...first, filter: "text", source: undefined } as TemplateNode, second!],
  };
  expect(serializeTemplateNodes([nodes[0]!, changed])).toBe(
    "{{ Front }}{{# A }}{{text:Back}}{{ hint : Back }}{{/ A }}",
  );
  expect(serializeTemplateNodes([nodes[0]!, { ...section, condition: "none" }])).toBe(
    "{{ Front }}{{ Back }}{{ hint : Back }}",
  );
});

it("writes added blocks with the template's own delimiters", () => {
  const added = composedNodes("{{#A}}{{text:A}}{{/A}}", fields);
  expect(serializeTemplateNodes([...parse("{{=<% %>=}}<%Front%>"), ...added])).toBe(
    "{{=<% %>=}}<%Front%><%#A%><%text:A%><%/A%>",
  );
});

it.each([
  ["{{Front}}{{A}}", 1, "{{Front}}\n{{Back}}\n{{A}}"],
  ["{{Front}}<br>", 2, "{{Front}}<br>{{Back}}"],
  ["", 0, "{{Back}}"],
])("keeps the words of an added field apart from those beside it, in %j at %i", (template, place, after) => {
  const nodes = withInserted(parse(template), place, composedNodes("{{Back}}", fields));
  expect(serializeTemplateNodes(nodes)).toBe(after);
});
