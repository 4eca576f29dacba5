import { expect, it } from "vitest";
import { speechMarkup } from "../../core/text/fieldMarkup";
import { splitFieldText } from "./splitFieldText";

const text = [
  " <b>bold</b> and \\(x^2\\)<br>",
  '<img width=40 src="a&amp;b.png">',
  "[sound:one.mp3]",
  "[anki:tts lang=en_US voices=A,B speed=0.8]two\nlines <i>here</i>[/anki:tts]",
  "<pre>$no$ formula</pre> for $5 ",
  "[inline]\\frac{1}{2}[/inline]",
  "[tts]no language[/tts] ",
];

it("splits a field into pieces that join to the same text", () => {
  const pieces = splitFieldText(text.join(""));
  expect(pieces.map((piece) => piece.source).join("")).toBe(text.join(""));
  expect(pieces.filter((piece) => piece.kind !== "text")).toMatchObject([
    { kind: "formula", latex: "x^2" },
    { kind: "picture", src: "a&b.png", source: text[1] },
    { kind: "sound", fileName: "one.mp3" },
    { kind: "speech", speech: { text: "two lines here", language: "en_US", speed: 0.8, voices: "A,B" } },
    { kind: "formula", latex: "\\frac{1}{2}" },
  ]);
});

it("parses the markup that speechMarkup writes", () => {
  const speech = { text: "a < b\nc", language: "en_US", speed: 0.5, voices: "A,B" };
  const [piece] = splitFieldText(speechMarkup(speech));
  expect(piece).toMatchObject({ kind: "speech", speech: { ...speech, text: "a < b c" } });
});
