import { expect, it } from "vitest";
import { findMediaTags, imageTag, soundTag, withMediaTag } from "./mediaTags";

const field = `<b>Lake</b> <img alt="a > b" src='lake &amp; "sea".jpg'><br>
[sound:a song.mp3][anki:tts lang=en_US voices=A,B]two
lines[/anki:tts] <image> [sound:]`;

it("finds the pictures, sounds and speech passages of a field where they stand", () => {
  expect(findMediaTags(field).map(({ kind, content }) => [kind, content])).toEqual([
    ["picture", 'lake & "sea".jpg'],
    ["sound", "a song.mp3"],
    ["speech", "[anki:tts lang=en_US voices=A,B]two\nlines[/anki:tts]"],
    ["sound", ""],
  ]);
  for (const tag of findMediaTags(field))
    expect(field.slice(tag.start, tag.end)).toContain(tag.content.slice(0, 4));
});

it("takes one out, or another in, and leaves the rest as it was", () => {
  const [picture, sound] = findMediaTags(field);
  expect(withMediaTag(field, sound!)).toBe(field.replace("[sound:a song.mp3]", ""));
  expect(withMediaTag(field, picture!, "X")).toBe(field.replace(/<img[^']*'[^']*'>/, "X"));
});

it("writes names that are found again", () => {
  const names = ['x" onerror="alert(1).jpg', "O'Brien & <sons>.png"];
  expect(findMediaTags(names.map(imageTag).join("")).map(({ content }) => content)).toEqual(names);
  expect(findMediaTags(soundTag("老师.m4a"))[0]!.content).toBe("老师.m4a");
});
