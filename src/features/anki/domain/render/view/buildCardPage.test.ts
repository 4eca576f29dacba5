/*
 * Checks the card page as a string, without loading it in a frame. Each test parses card markup
 * into tokens, builds the question side through pageOf, and looks at the HTML or at the lists
 * returned with it.
 */
import { expect, it } from "vitest";
import { parseHtml, textOf } from "../../../../../core/text/html";
import { AnkiTokenStreamParser } from "../AnkiTokenStreamParser";
import { buildCardPage } from "./buildCardPage";

const pageOf = (question: string, css = "", hasAnswerBar = false) =>
  buildCardPage({
    tokens: AnkiTokenStreamParser.parse(question),
    isAnswerSide: false,
    hasAnswerBar,
    css,
    colors: {},
    isDark: true,
    textScale: 1,
  });

/**
 * The head holds the policy, the base styles and the page script, whose text could match a search
 * meant for the card.
 */
const bodyOf = (html: string) => html.slice(html.indexOf("<body"));

it("keeps the deck's scripts and markup, and turns what the app plays into numbered buttons", () => {
  // The script holds what looks like formula marks and a sound tag, and must still come through
  // letter for letter.
  const script = "<script>const math = /\\(.*\\)/; const tag = '[sound:no.mp3]'</script>";
  const { html, playables } = pageOf(
    `<div class="word">cat [sound:cat.mp3]</div>${script}[anki:tts lang=en_US]cat[/anki:tts]`,
  );
  const body = bodyOf(html);
  expect(body).toContain(script);
  expect(body).toMatch(/<div class="word">cat <button [^>]*data-play="0"/);
  expect(body).toContain('data-play="1"');
  expect(playables.map((token) => token.kind)).toEqual(["audio", "tts"]);
  expect(body).toContain("nightMode");
});

it("keeps every address out of the page and names the files that it needs", () => {
  const { html, mediaNames } = pageOf(
    `<img src="a cat.png" width="40"><video src="film.mp4"></video><img src="data:image/gif;base64,R0"><img src="../secret">`,
  );
  // The data URI is missing here because it needs no file; the path is listed just as the card
  // wrote it.
  expect(mediaNames).toEqual(["a cat.png", "film.mp4", "../secret"]);
  expect(bodyOf(html).match(/ src="[^"]*"/g)).toEqual([' src="data:image/gif;base64,R0"']);
  expect(bodyOf(html)).toContain('width="40"');
});

it("sets its policy before anything that a deck wrote, and lets no style sheet end early", () => {
  const { html } = pageOf("word", "</style><script>alert(1)</script>");
  expect(html.indexOf("Content-Security-Policy")).toBeLessThan(html.indexOf("<style"));
  expect(textOf(parseHtml(bodyOf(html))).trim()).toBe("word");
  // One end tag for the base styles and one for the deck's sheet. A third would mean that the
  // sheet had closed its own element.
  expect(html.match(/<\/style>/g)).toHaveLength(2);
});

it("leaves boxes only where they mark a place in the text, when answers are typed elsewhere", () => {
  const box = '<input type="text" id="typeans" data-field="Back">';
  const blank = '<input type="text" class="cloze-typeans" id="typeans" data-blank-index="0">';
  const { html } = pageOf(
    `dog<br>${box}<p>cat\n${box}</p><p>I ${box} home</p><ul><li>${blank}</li></ul>`,
    "",
    true,
  );
  // The first box stands between a line break and a paragraph, so it is hidden. The one between
  // "I" and "home" marks a word and is disabled, as is the blank, although it is alone in its list
  // item.
  expect(bodyOf(html).match(/hidden|disabled/g)).toEqual(["hidden", "hidden", "disabled", "disabled"]);
});
