/** Exempts the scripts of cards from `blockInlineScripts`. They run in sandboxed iframes. */
export const scriptNonce = crypto.getRandomValues(new Uint32Array(4)).join("-");

/**
 * Blocks inline scripts from now on, as a second line of defence against XSS. This also blocks workers and
 * imports from `blob:` URLs. The iframes of cards inherit the policy. Some cards need `eval`, so it stays
 * allowed, though the app does without.
 */
export function blockInlineScripts() {
  const policy = document.createElement("meta");
  policy.httpEquiv = "Content-Security-Policy";
  policy.content = `script-src 'self' 'nonce-${scriptNonce}' 'unsafe-eval'`;
  document.head.append(policy);
}
