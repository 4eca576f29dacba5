import { sha256 } from "@noble/hashes/sha2.js";
import { scriptNonce } from "../../../../core/blockInlineScripts";
import { attributeOf, type HtmlElement, textOf } from "../../../../core/text/html";
import type { CardPageSource } from "./buildCardPage";
import pageScript from "./cardPage.js?raw";

export interface CardScripts {
  /** For the head of the page: scripts that run before the card is parsed. */
  readonly markup: string;
  /** Sources for the `script-src` of the page. All other scripts are blocked. */
  readonly sources: string;
  /** Identifies the card's scripts. `undefined` if none of them run. */
  readonly key?: string;
}

/**
 * The first statement of every script in the frame. It closes what the policy leaves open: WebRTC, which
 * gives access to the network, and new history entries, which would delay the back button. A script could
 * create another frame that has both again. But that frame inherits the policy, which allows scripts only by
 * the hash of their whole text. So every script there starts with this statement, too. A module can redefine
 * any name before its first line. So no name is used here, and `this` inside the text is the window.
 */
const lockdown = `(()=>{}).constructor("${[
  "delete this.RTCPeerConnection",
  "delete this.webkitRTCPeerConnection",
  "this.History.prototype.pushState=this.History.prototype.replaceState",
].join(";")}")();`;

const hashOfPage = /(?<![\w$.])(?:(?:window|self|globalThis|document)\.)*location(?=\.hash\b)/g;

/** Each change of the URL's hash would add a history entry. `cardPlace` avoids that. */
const withoutHistoryEntries = (code: string) => code.replace(hashOfPage, "cardPlace");

const scriptTypes = /^\s*(?:(?:text|application)\/(?:javascript|ecmascript)|module)?\s*$/i;

/** Prepares the scripts of a card to run in the sandbox. Those in files are inlined from the media store. */
export async function prepareScripts(
  elements: readonly HtmlElement[],
  { readFile, mayRun = () => true }: Pick<CardPageSource, "readFile" | "mayRun">,
): Promise<CardScripts> {
  const scripts = elements.filter(
    (element) => element.tagName === "script" && scriptTypes.test(attributeOf(element, "type") ?? ""),
  );
  const texts = await Promise.all(scripts.map((script) => readScript(script, readFile)));
  const handlers = elements.flatMap(handlersOf);
  for (const handler of handlers) handler.value = withoutHistoryEntries(handler.value);
  const code = [...texts, ...handlers.map(({ value }) => value)].join("\n");
  const key = code ? sourceHash(code) : undefined;
  const canRun = key !== undefined && mayRun(key);
  for (const [index, script] of scripts.entries()) {
    script.attrs = script.attrs.filter(({ name }) => name !== "src" && name !== "nonce");
    script.attrs.push({ name: "data-runs", value: "" }, { name: "nonce", value: scriptNonce });
    script.childNodes = [{ nodeName: "#text", value: canRun ? texts[index]! : "", parentNode: script }];
  }
  // Other programs provide jQuery on every card, and many scripts rely on it.
  const usesJquery = canRun && /\bjQuery\b|\$[(.]/.test(code);
  const head = [canRun ? lockdown + pageScript : pageScript, ...(usesJquery ? [await readJquery()] : [])];
  return {
    markup: head.map((script) => `<script nonce="${scriptNonce}">${script}</script>`).join("\n"),
    // The page's own script runs event handlers and added scripts, for which it needs `unsafe-eval`.
    sources: [...(canRun ? ["'unsafe-eval'", ...texts.map(sourceHash)] : []), ...head.map(sourceHash)].join(
      " ",
    ),
    key: canRun ? key : undefined,
  };
}

async function readScript(script: HtmlElement, readFile: CardPageSource["readFile"]): Promise<string> {
  const file = attributeOf(script, "src");
  if (file === undefined) return lockdown + withoutHistoryEntries(textOf(script.childNodes));
  const text = (await (await readFile(file))?.text()) ?? "";
  // In strings and patterns, the backslash changes nothing. Elsewhere, scripts do not use these texts.
  return (
    lockdown +
    withoutHistoryEntries(text)
      .replace(/\r\n?/g, "\n")
      .replace(/<(?=\/script|!--)/gi, "<\\")
  );
}

const handlersOf = ({ attrs }: HtmlElement) =>
  attrs.filter(({ name, value }) => /^on/.test(name) || (name === "href" && /^\s*javascript:/i.test(value)));

async function readJquery(): Promise<string> {
  const { default: jquery } = await import("jquery/dist/jquery.min.js?raw");
  return lockdown + jquery;
}

/** All cards of a template have the same scripts, and jQuery is long. */
const hashCache = new Map<string, string>();

function sourceHash(script: string): string {
  let hash = hashCache.get(script);
  if (!hash) {
    const bytes = sha256(new TextEncoder().encode(script));
    hash = `'sha256-${btoa(String.fromCharCode(...bytes))}'`;
    if (hashCache.size >= 50) hashCache.clear();
    hashCache.set(script, hash);
  }
  return hash;
}
