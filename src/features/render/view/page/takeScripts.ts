import { sha256 } from "@noble/hashes/sha2.js";
import { attributeOf, type HtmlElement, textOf } from "../../../../core/text/html";
import type { CardPageSource } from "./buildCardPage";
import pageScript from "./cardPage.js?raw";

export interface CardScripts {
  /** For the head of the page: what runs before the card is there. */
  readonly markup: string;
  /** The sources that the page's policy names: whatever else a card brings, or writes, does not run. */
  readonly sources: string;
  /** Stands for the scripts of the card; none when none of them runs. */
  readonly key?: string;
}

/**
 * Stands at the head of every script in the frame. The page's policy closes each way to the network but calls, and steps that
 * a card adds to the browser's history would be in the way of the back button. A script could make a frame that has both
 * again. But such a frame inherits the policy, which names the scripts that may run by their whole text; so whatever runs
 * there begins with this line as well. A module may give any name another meaning, before its first line. So none is used
 * here, and `this` inside of the text is the window.
 */
const tamed = `(()=>{}).constructor("${[
  "delete this.RTCPeerConnection",
  "delete this.webkitRTCPeerConnection",
  "this.History.prototype.pushState=this.History.prototype.replaceState",
].join(";")}")();`;

const hashOfPage = /(?<![\w$.])(?:(?:window|self|globalThis|document)\.)*location(?=\.hash\b)/g;

/** Each change of the address's hash would be a step in the browser's history. The page has another way. */
const withoutSteps = (code: string) => code.replace(hashOfPage, "cardPlace");

const scriptTypes = /^\s*(?:(?:text|application)\/(?:javascript|ecmascript)|module)?\s*$/i;

/** Makes the scripts of a card ready to run, with their text from the media store where they have a file. */
export async function takeScripts(
  elements: readonly HtmlElement[],
  { readFile, mayRun = () => true }: Pick<CardPageSource, "readFile" | "mayRun">,
): Promise<CardScripts> {
  const scripts = elements.filter(
    (element) => element.tagName === "script" && scriptTypes.test(attributeOf(element, "type") ?? ""),
  );
  const texts = await Promise.all(scripts.map((script) => readScript(script, readFile)));
  const handlers = elements.flatMap(handlersOf);
  for (const handler of handlers) handler.value = withoutSteps(handler.value);
  const code = [...texts, ...handlers.map(({ value }) => value)].join("\n");
  const key = code ? sourceHash(code) : undefined;
  const run = key !== undefined && mayRun(key);
  for (const [index, script] of scripts.entries()) {
    script.attrs = script.attrs.filter(({ name }) => name !== "src");
    script.attrs.push({ name: "data-runs", value: "" });
    script.childNodes = [{ nodeName: "#text", value: run ? texts[index]! : "", parentNode: script }];
  }
  // Other programs give every card jQuery, and many scripts count on it.
  const countsOnJquery = run && /\bjQuery\b|\$[(.]/.test(code);
  const head = [run ? tamed + pageScript : pageScript, ...(countsOnJquery ? [await readJquery()] : [])];
  return {
    markup: head.map((script) => `<script>${script}</script>`).join("\n"),
    // Handlers, and what scripts write into the page, are run by the page's own script.
    sources: [...(run ? ["'unsafe-eval'", ...texts.map(sourceHash)] : []), ...head.map(sourceHash)].join(" "),
    key: run ? key : undefined,
  };
}

async function readScript(script: HtmlElement, readFile: CardPageSource["readFile"]): Promise<string> {
  const file = attributeOf(script, "src");
  if (file === undefined) return tamed + withoutSteps(textOf(script.childNodes));
  const text = (await (await readFile(file))?.text()) ?? "";
  // In strings and patterns this means the same; elsewhere a program has no use for it.
  return (
    tamed +
    withoutSteps(text)
      .replace(/\r\n?/g, "\n")
      .replace(/<(?=\/script|!--)/gi, "<\\")
  );
}

const handlersOf = ({ attrs }: HtmlElement) =>
  attrs.filter(({ name, value }) => /^on/.test(name) || (name === "href" && /^\s*javascript:/i.test(value)));

async function readJquery(): Promise<string> {
  const { default: jquery } = await import("jquery/dist/jquery.min.js?raw");
  return tamed + jquery;
}

/** All cards of a template bring the same scripts, and jQuery is long. */
const knownHashes = new Map<string, string>();

function sourceHash(script: string): string {
  let hash = knownHashes.get(script);
  if (!hash) {
    const bytes = sha256(new TextEncoder().encode(script));
    hash = `'sha256-${btoa(String.fromCharCode(...bytes))}'`;
    if (knownHashes.size >= 50) knownHashes.clear();
    knownHashes.set(script, hash);
  }
  return hash;
}
