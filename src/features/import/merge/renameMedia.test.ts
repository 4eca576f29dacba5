/*
 * Checks `renameMedia` with one shared map of names and numbers: the first table holds texts whose
 * references must change, the second holds texts that must come back as they were.
 */
import { expect, it } from "vitest";
import { renameMedia } from "./renameMedia";

/**
 * `a.jpg` becomes `a_1.jpg`, which is itself an old name here. Replacing one name after the other
 * could number the first image twice.
 */
const renamed = new Map([
  ["a.jpg", 1],
  ["a_1.jpg", 1],
  ["Tom & Jerry.png", 2],
  ["ein Bär.mp3", 3],
  ["scan (1).gif", 1],
  ["scan [1].mp3", 1],
  ["cover", 4],
]);

// The number goes before the extension, or at the end of a name without one, and the rest of the
// name keeps its encoding.
it.each([
  ['<img src="a.jpg"><img src="a_1.jpg">', '<img src="a_1.jpg"><img src="a_1_1.jpg">'],
  ["<img class=wide src=a.jpg>", "<img class=wide src=a_1.jpg>"],
  ["<IMG SRC='a.jpg'/>", "<IMG SRC='a_1.jpg'/>"],
  ['<img src="Tom &amp; Jerry.png">', '<img src="Tom &amp; Jerry_2.png">'],
  ['<img src="Tom%20%26%20Jerry.png">', '<img src="Tom%20%26%20Jerry_2.png">'],
  ["[sound:ein Bär.mp3]", "[sound:ein Bär_3.mp3]"],
  ["[sound:ein B&auml;r.mp3]", "[sound:ein B&auml;r_3.mp3]"],
  // With a combining accent.
  ["[sound:ein Ba\u0308r.mp3]", "[sound:ein Ba\u0308r_3.mp3]"],
  ["[sound:scan [1].mp3]", "[sound:scan [1]_1.mp3]"],
  ['<a href="ein%20B%C3%A4r.mp3">', '<a href="ein%20B%C3%A4r_3.mp3">'],
  ['<img src="scan (1).gif">', '<img src="scan (1)_1.gif">'],
  ['<div style="background:url(a.jpg)">', '<div style="background:url(a_1.jpg)">'],
  [
    `new Audio("a.jpg"); @font-face { src: url('a.jpg') }`,
    `new Audio("a_1.jpg"); @font-face { src: url('a_1.jpg') }`,
  ],
  ["front\x1fa.jpg\x1fcover", "front\x1fa_1.jpg\x1fcover_4"],
  ["der Bär [sound:ein Bär.mp3]\x1fa.jpg", "der Bär [sound:ein Bär_3.mp3]\x1fa_1.jpg"],
  ["@font-face { src: url(cover) }", "@font-face { src: url(cover_4) }"],
])("renames the files in a text: %s", (text, expected) => {
  expect(renameMedia(text, renamed)).toBe(expected);
});

// Names are looked up whole, so `my a.jpg` doesn't match `a.jpg`, and a known name in running text
// is no reference.
it.each([
  '<img src="data.jpg"><img src="my a.jpg"><img src="a.jpg.png">',
  '<img src="https://example.com/a.jpg">',
  "The file a.jpg shows a cover.",
  '5" wide, <b>cover</b>, 100%',
])("ignores longer names and plain words: %s", (text) => {
  expect(renameMedia(text, renamed)).toBe(text);
});
