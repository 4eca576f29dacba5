import { expect, it } from "vitest";
import { answerPreview } from "./previewText";

it.each([
  ["## Light\n\n**In short:** `sugar`\n\n- for $5", "Light In short: sugar for $5"],
  ["So \\(v \\le 5\\), since\n\\[\n\\begin{aligned} a \\end{aligned}\n\\]\nholds", "So v ≤ 5, since … holds"],
  ["| Name | Formula |\n|---|:--|\n| Power | $P(A|B) = x^2$ |", "Name Formula Power P(A ∣ B) = x²"],
])("previews %j as %j", (answer, preview) => expect(answerPreview(answer)).toBe(preview));
