/*
 * Runs `buildCardPage` on small cards and checks the HTML that comes out, mostly as text. The
 * tests share one helper, which parses the question into tokens and serves files from a map in
 * memory. They cover what the page keeps of the deck's markup, which scripts its policy allows,
 * which files it lists instead of referring to them, and what happens to its input fields.
 */
import { createHash } from "node:crypto";
import { expect, it } from "vitest";
import { serverOrigin } from "../../../../core/net/serverPaths";
import { parseHtml, textOf } from "../../../../core/text/html";
import { AnkiTokenStreamParser } from "../../AnkiTokenStreamParser";
import { buildCardPage } from "./buildCardPage";

/**
 * A name that is not in this map reads as `undefined`, like a missing file. The script holds
 * `</script>` inside a string, which would end its element early if it were inlined as it is.
 */
const files = new Map([
  ["_lib.js", new Blob(["const tag = '</script><!--'"])],
  ["_look.css", new Blob([".w::before { content: 'the ' }"])],
]);

const pageOf = (question: string, css = "", hasAnswerBar = false, mayRun = () => true) =>
  buildCardPage({
    tokens: AnkiTokenStreamParser.parse(question),
    isAnswerSide: false,
    hasAnswerBar,
    mayRun,
    css,
    cardOrdinal: 1,
    colors: {},
    isDark: true,
    textScale: 1,
    // An address on the server gives a promise that never settles, so a build that waits for it
    // would run into the test's timeout.
    readFile: async (name) => (name.startsWith(serverOrigin) ? new Promise(() => {}) : files.get(name)),
  });

/**
 * Cuts off the head, so that its policy and style sheets cannot satisfy or spoil a check of the
 * card's content.
 */
const bodyOf = (html: string) => html.slice(html.indexOf("<body"));

it("keeps the deck's scripts and markup, and replaces sounds by numbered buttons", async () => {
  // The script contains formula delimiters and a sound tag as plain code. Both must survive, and
  // the tag must not become a third playable.
  const script = "const math = /\\(.*\\)/; const tag = '[sound:no.mp3]'";
  const { html, playables } = await pageOf(
    `<div class="word">cat [sound:cat.mp3]</div><script>${script}</script>[anki:tts lang=en_US]cat[/anki:tts]`,
  );
  const body = bodyOf(html);
  expect(body).toContain(`${script}</script>`);
  // The number is the position in `playables`: 0 is the audio file, 1 the speech. `CardPageView`
  // finds the token to play by it.
  expect(body).toMatch(/<div class="word">cat <button [^>]*data-play="0"/);
  expect(body).toContain('data-play="1"');
  expect(playables.map((token) => token.kind)).toEqual(["audio", "tts"]);
  expect(body).toContain("nightMode");
});

it("inlines style sheets from files", async () => {
  const sheet = ".w::before { content: 'the ' }";
  expect((await pageOf("x", '@import url("_look.css"); b { margin: 0 }')).html).toContain(`${sheet} b {`);
  expect(bodyOf((await pageOf('<link rel=stylesheet href="_look.css">x')).html)).toContain("content: 'the '");
});

it("does not wait for a font that the server never sends", async () => {
  const address = `${serverOrigin}/uploads/market/1/_font.ttf`;
  const { html } = await pageOf("cat", `@font-face { src: url("${address}") }`);
  expect(bodyOf(html)).toContain("cat");
});

it("allows each script by its hash, and inlines scripts from files", async () => {
  const page = await pageOf(
    `<script src="_lib.js"></script><script src="gone.js"></script><script nonce="old">run()</script>`,
  );
  // The match ends at the first `</script>`, so an end tag left unescaped within a script would
  // cut its text short and change its hash below.
  const scripts = Array.from(page.html.matchAll(/<script[^>]*>(.*?)<\/script>/gs), ([, text]) => text!);
  // The policy of the app's page requires a nonce, too. Copied scripts may have an old one.
  expect(page.html.match(/<script [^>]*nonce="[\d-]+"/g)).toHaveLength(scripts.length);
  // A browser hashes the exact text between the tags, so the page must not alter a script after
  // its hash has been taken.
  const hashes = scripts.map((text) => createHash("sha256").update(text).digest("base64"));
  const policy = /script-src ([^";]*)/.exec(page.html)?.[1]?.split(" ");
  expect(policy?.toSorted()).toEqual(
    ["'unsafe-eval'", ...hashes.map((hash) => `'sha256-${hash}'`)].toSorted(),
  );
  expect(scripts[1]).toContain(String.raw`const tag = '<\/script><\!--'`);
  // Each deletes WebRTC first, the only access to the network that the policy leaves open.
  for (const script of scripts.slice(1))
    expect(script).toMatch(/^\(\(\)=>\{\}\)\.constructor\("delete this\.RTCPeerConnection;/);
});

it("adds jQuery if a script uses it", async () => {
  const [plain, counting] = [
    await pageOf("<script>show()</script>"),
    await pageOf("<script>$('p').show()</script>"),
  ];
  expect(plain.html).not.toContain("jQuery v3");
  expect(counting.html).toContain("jQuery v3");
  // Three hashes: the page's own script, jQuery and the script of the card.
  expect(counting.html.match(/sha256-/g)).toHaveLength(3);
});

it("allows event handlers even if a card has no other scripts", async () => {
  expect((await pageOf(`<a href="#" onclick="show()">Show</a>`)).html).toContain("'unsafe-eval'");
  expect((await pageOf("<a href='javascript:show()'>Show</a>")).html).toContain("'unsafe-eval'");
  expect((await pageOf("<a href='#'>Show</a>")).html).not.toContain("'unsafe-eval'");
});

it("removes scripts that may not run", async () => {
  const page = await pageOf("word<script>for (;;);</script>", "", false, () => false);
  // Without `scripts`, `CardFrame` does not watch the page for endless loops, and a lost page
  // leads straight to the native card.
  expect(page.scripts).toBeUndefined();
  expect(bodyOf(page.html)).not.toContain("for");
  expect(page.html).not.toContain("unsafe-eval");
});

it("removes all file references from the page, and lists the files that it needs", async () => {
  const { html, mediaNames } = await pageOf(
    `<img src="a cat.png" width="40"><video src="film.mp4"></video><img src="data:image/gif;base64,R0"><img src="../secret">`,
  );
  // The names are listed as the card writes them. The data URL is not among them, because it
  // carries its own content and stays in place.
  expect(mediaNames).toEqual(["a cat.png", "film.mp4", "../secret"]);
  expect(bodyOf(html).match(/ src="[^"]*"/g)).toEqual([' src="data:image/gif;base64,R0"']);
  expect(bodyOf(html)).toContain('width="40"');
});

it("puts its policy before all content of the deck, and escapes end tags in style sheets", async () => {
  const { html } = await pageOf("word", "</style><script>alert(1)</script>");
  // A policy in a meta element does not apply to what stands before it.
  expect(html.indexOf("Content-Security-Policy")).toBeLessThan(html.indexOf("<style"));
  expect(textOf(parseHtml(bodyOf(html))).trim()).toBe("word");
  // Both end tags are the page's own; one from the deck's CSS would be the third.
  expect(html.match(/<\/style>/g)).toHaveLength(2);
});

it("hides input fields if answers are typed elsewhere, unless they mark a blank in a text", async () => {
  const box = '<input type="text" id="typeans" data-field="Back">';
  const blank = '<input type="text" class="cloze-typeans" id="typeans" data-blank-index="0">';
  const { html } = await pageOf(
    `dog<br>${box}<script>1</script><main>cat\n${box}</main><p>I ${box} home</p><ul><li>${blank}</li></ul>`,
    "",
    true,
  );
  // In document order: the boxes after `<br>` and at the end of `<main>` are hidden, while the one
  // within the sentence and the cloze blank stay visible but disabled.
  expect(bodyOf(html).match(/hidden|disabled/g)).toEqual(["hidden", "hidden", "disabled", "disabled"]);
});
