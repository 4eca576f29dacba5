import { expect, it } from "vitest";
import { stockNotetypeForKind } from "../../core/db/setup/buildStockNotetypes";
import { composedNodes } from "./TemplateNode";
import { templateEdit, templateErrors, templateForm, withNotetype } from "./templateForm";

const pair = stockNotetypeForKind(5);
const cloze = stockNotetypeForKind(3);
const front = (template: string, notetype = pair) => ({
  ...templateForm(notetype),
  name: "Mine",
  front: composedNodes(
    template,
    notetype.flds.map((field) => field.name),
  ),
});

it.each([
  ["", false],
  ["{{FrontSide}} <br> ", false],
  ["{{#Back}} {{/Back}}", false],
  ["{{#Back}}{{Back}}{{/Back}}", true],
  ["<img src='map.png'>", true],
])("accepts a front of %j: %s", (template, isFine) => {
  expect(templateErrors(front(template)).front === undefined).toBe(isFine);
});

it("requires a cloze field in a cloze type", () => {
  expect(templateErrors(front("{{Text}}", cloze)).front?.en).toContain("Cloze");
  expect(templateErrors(front("{{type:cloze:Text}}", cloze)).front).toBeUndefined();
});

it("updates the template, or adds a new one if the note type was changed", () => {
  const form = templateForm(pair, pair.tmpls[1]);
  expect(templateEdit(form)).toMatchObject({ notetypeId: pair.id, ord: 1, qfmt: pair.tmpls[1]?.qfmt });
  const moved = withNotetype(form, cloze);
  expect(templateEdit(moved)).toMatchObject({ notetypeId: cloze.id, ord: undefined, qfmt: "{{Back}}" });
  expect(moved.front).toMatchObject([{ kind: "variable", name: "Back" }]);
});
