import { expect, it } from "vitest";
import { splitFieldText } from "../../render/splitFieldText";
import { withoutPieces, withReplaced, withSound, withSpeech } from "./fieldMedia";

const speech = "[anki:tts lang=en_US]lake[/anki:tts]";

it.each([
  ["", "[sound:new.m4a]"],
  ["<b>Lake</b>&nbsp;", "<b>Lake</b>&nbsp;[sound:new.m4a]"],
  [`see [sound:a.mp3] and ${speech}`, `see [sound:a.mp3][sound:new.m4a] and ${speech}`],
  [speech, `[sound:new.m4a]${speech}`],
])("adds a recording to %j and changes nothing else", (field, after) => {
  expect(withSound(splitFieldText(field), "[sound:new.m4a]")).toBe(after);
});

it("adds text to speech after all sounds", () => {
  expect(withSpeech(splitFieldText("[sound:a.mp3] and more"), speech)).toBe(
    `[sound:a.mp3]${speech} and more`,
  );
  expect(withSpeech(splitFieldText("Lake"), speech)).toBe(`Lake${speech}`);
});

it("removes or replaces a picture, and keeps the text around it", () => {
  const pieces = splitFieldText(`<i>Map</i> <img width=40 src='a b.jpg'> of [sound:x.mp3] 1<2`);
  const picture = pieces.find(({ kind }) => kind === "picture")!;
  expect(withoutPieces(pieces, (piece) => piece === picture)).toBe("<i>Map</i>  of [sound:x.mp3] 1<2");
  expect(withReplaced(pieces, picture, "NEW")).toBe("<i>Map</i> NEW of [sound:x.mp3] 1<2");
});
