import { expect, it } from "vitest";
import { findTemplateTags, renameFieldsInTemplate } from "./templateTags";

it.each([
  "plain text",
  "{{Front}} and {{{Back}}} and {{Front}}}",
  "<!-- {{Front}} -->{{ # A }}x{{/A}}{{! a note }}",
  "{{=<% %>=}}\n<%Front%> {{Front}}",
  "{{Front",
  "<!-- open {{Front}}",
])("splits a template without losing a character: %s", (template) => {
  const tags = findTemplateTags(template);
  expect(tags.map((tag) => tag.source).join("")).toBe(template);
});

it.each<[what: string, template: string, names: Record<string, string>, renamed: string]>([
  [
    "a field in all kinds of tags",
    "{{#Front}}{{Front}}{{text:hint:Front}}{{/Front}}{{^ Front }}-{{/ Front }}",
    { Front: "Question" },
    "{{#Question}}{{Question}}{{text:hint:Question}}{{/Question}}{{^Question}}-{{/Question}}",
  ],
  ["speech", "{{tts en_US voices=Apple_X:Front}}", { Front: "Word" }, "{{tts en_US voices=Apple_X:Word}}"],
  [
    "two names that are swapped",
    "{{Front}}|{{Back}}",
    { Front: "Back", Back: "Front" },
    "{{Back}}|{{Front}}",
  ],
  ["a chain of names", "{{A}}{{B}}", { A: "B", B: "C" }, "{{B}}{{C}}"],
  ["names that contain special characters of patterns", "{{C++}}", { "C++": "$& $$ C" }, "{{$& $$ C}}"],
  ["fields between custom delimiters", "{{=<% %>=}}<%A%>{{A}}", { A: "B" }, "{{=<% %>=}}<%B%>{{A}}"],
  [
    "nothing but whole names",
    "{{Frontside}}Front{{! Front }}",
    { Front: "X" },
    "{{Frontside}}Front{{! Front }}",
  ],
])("renames %s", (_, template, names, renamed) => {
  expect(renameFieldsInTemplate(template, new Map(Object.entries(names)))).toBe(renamed);
});
