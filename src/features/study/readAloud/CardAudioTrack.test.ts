import { expect, it } from "vitest";
import type { CardId } from "../../../core/db/ids";
import { renderCardSides } from "../../render/renderCardSides";
import { buildCardAudioTrack } from "./CardAudioTrack";

/** Returns "lang: text" for speech, the file names of sounds, and "…" for the pause. */
function segmentsOf(questionFormat: string, answerFormat: string): string[] {
  const fieldValues = new Map(
    Object.entries({
      Word: "sun",
      Sound: "[sound:sun.mp3]",
      Example: "The <b>sun</b> shines.",
      Meaning: "太阳",
      Poem: "The sun<br>did not shine.",
      Formula: "\\(a &lt; b\\)",
      Cloze: "{{c1::Paris::city}} lies on the {{c1::Seine}}.",
      Masks: "{{c1::image-occlusion:rect:left=0.1}}",
    }),
  );
  const rendered = renderCardSides({ questionFormat, answerFormat, cardOrdinal: 0, fieldValues });
  return buildCardAudioTrack({ card: { id: 1 as CardId }, rendered }, ({ en }) => en).segments.map(
    (segment) => {
      if (segment.kind === "speech") {
        const lang = segment.lang ?? segment.nearbyLang;
        return lang ? `${lang}: ${segment.text}` : segment.text;
      }
      return segment.kind === "sound" ? segment.fileName : "…";
    },
  );
}

it.each<[string, string, string, string[]]>([
  [
    "words and sounds in their order",
    "{{Word}}{{Sound}}",
    "{{FrontSide}}<hr id=answer>{{Meaning}}",
    ["sun", "sun.mp3", "…", "太阳"],
  ],
  [
    "a speech passage once, in its own language",
    "{{Word}}",
    "{{Meaning}}<div>{{Example}}</div>{{tts en_GB:Example}}",
    ["sun", "…", "太阳", "en_GB: The sun shines."],
  ],
  [
    "a speech passage of several lines once",
    "{{Poem}}{{tts en_GB:Poem}}",
    "",
    ["en_GB: The sun did not shine."],
  ],
  ["code on lines of its own", "{{Word}}?<pre>sun()</pre>{{Word}}", "", ["sun? sun() sun"]],
  ["a sound once", "{{Sound}}", "{{Sound}}{{Meaning}}", ["sun.mp3", "…", "太阳"]],
  [
    "a question with an input field only once",
    "{{Word}} {{type:Meaning}}",
    "{{FrontSide}}<hr id=answer>{{Meaning}}",
    ["sun", "…", "太阳"],
  ],
  [
    "the template's own words in the learner's language",
    "{{Word}}",
    '{{FrontSide}}<hr id="answer"><div class="choice-correct-badge">正确答案：<span>{{Meaning}}</span></div>',
    ["sun", "…", "Correct answer: 太阳"],
  ],
  [
    "a sentence with its blanks, and then without",
    "{{cloze:Cloze}}",
    "{{cloze:Cloze}}",
    ["[city] lies on the [...].", "…", "Paris lies on the Seine."],
  ],
  [
    "a question with masks only once",
    "{{Word}}{{cloze:Masks}}<img src=sun.png>",
    "{{Word}}{{cloze:Masks}}<img src=sun.png><hr>{{Meaning}}",
    ["sun", "Mask 1 at the top left of the picture is the question.", "…", "太阳"],
  ],
  [
    "no question about a picture without an answer",
    "{{cloze:Masks}}<img src=sun.png>",
    "{{cloze:Masks}}<img src=sun.png>",
    [],
  ],
  ["formulas as text", "So {{Formula}}.", "", ["So a < b."]],
  ["a number in the language of the card", "1453", "{{Meaning}}", ["zh: 1453", "…", "太阳"]],
  ["a card of numbers in the learner's language", "7", "49", ["en: 7", "…", "en: 49"]],
  ["nothing for a card without words", "<img src=sun.png>", "", []],
])("reads %s", (_, question, answer, expected) => {
  expect(segmentsOf(question, answer)).toEqual(expected);
});
