import { describe, expect, it } from "vitest";
import { clozeNumbersOf, parseIntSet, renumberClozes, revealClozes, scanClozeMarkers } from "./cloze";

const markersOf = (text: string) =>
  scanClozeMarkers(text).map(({ start, end, ...marker }) => ({ ...marker, whole: text.slice(start, end) }));

describe("reading cloze markers", () => {
  it.each([
    ["{{c1::Paris}}", [1], "Paris", undefined],
    ["{{c1::Paris::city}}", [1], "Paris", "city"],
    ["{{c2,1::both}}", [2, 1], "both", undefined],
    ["{{c1::std::vector::a::b}}", [1], "std", "vector::a::b"],
    ["{{c1::}}", [1], "", undefined],
    ["{{c1::::only a hint}}", [1], "", "only a hint"],
    ["{{c1::two\nlines}}", [1], "two\nlines", undefined],
    ["{{c1::\\frac{a}{b}}}", [1], "\\frac{a}{b}", undefined],
    ["{{c1::\\frac{a}{b} }}", [1], "\\frac{a}{b} ", undefined],
    ["{{c1::an open { brace}}", [1], "an open { brace", undefined],
    ["{{c1::中文::提示}}", [1], "中文", "提示"],
  ])("reads %s", (whole, numbers, content, hint) => {
    expect(markersOf(`before ${whole} after`)).toEqual([{ whole, numbers, content, hint }]);
  });

  it("reads nested markers", () => {
    const text = "{{c1::Canberra was {{c2::founded}} in 1913::where?}} by {{c3::law}}";
    expect(markersOf(text)).toEqual([
      {
        whole: "{{c1::Canberra was {{c2::founded}} in 1913::where?}}",
        numbers: [1],
        content: "Canberra was {{c2::founded}} in 1913",
        hint: "where?",
      },
      { whole: "{{c3::law}}", numbers: [3], content: "law" },
    ]);
    expect(revealClozes(text)).toBe("Canberra was founded in 1913 by law");
    expect(clozeNumbersOf(text)).toEqual([1, 2, 3]);
  });

  it("ignores a marker that is never closed, and reads the one inside it", () => {
    expect(revealClozes("{{c1::open {{c2::closed}} end")).toBe("{{c1::open closed end");
    expect(clozeNumbersOf("{{c::x}} {{c1:x}} {{Front}}")).toEqual([]);
  });

  it("treats thousands of nested markers as text", () => {
    const text = "{{c1::".repeat(20_000) + "}}".repeat(20_000);
    expect(revealClozes(text)).toBe(text);
  });
});

it("reads a list of card numbers in order, and drops invalid ones", () => {
  expect(parseIntSet("3, 1,3,0,x,-2,,2")).toEqual([3, 1, 2]);
  expect(parseIntSet(undefined)).toEqual([]);
});

it("renumbers markers in reading order, across nested ones and several texts", () => {
  expect(renumberClozes(["{{c3::a {{c7::b}}::hint}} {{c3,1::c}}", "{{c7::d}}", "none"])).toEqual([
    "{{c1::a {{c2::b}}::hint}} {{c1,3::c}}",
    "{{c2::d}}",
    "none",
  ]);
});
