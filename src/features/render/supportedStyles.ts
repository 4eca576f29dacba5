/* The CSS that the native view supports. Cards that need more are shown as a page: see `needsOwnPage`. */

/** Pseudo-classes such as `:nth-child(2n)`, for every other row of a table, and attribute selectors. */
const supportedAdditions =
  /:(?:empty|(?:first|last|nth)-(?:child|of-type)(?:\((?:odd|even|\d+|2n(?:\s*\+\s*1)?)\))?)|\[[\w-]+(?:=["']?[^\s"'\]>]+["']?)?\]/g;

/** Whether the native view supports a selector. */
export const isSupportedSelector = (selector: string): boolean =>
  !/[@+~[*&%\\]|:(?!root)/.test(selector.replace(supportedAdditions, ""));

const plainProperties = new Set(
  `font-weight font-style font-family font-variant letter-spacing word-spacing line-height text-align text-decoration
  text-decoration-line text-decoration-style text-decoration-color text-decoration-thickness text-underline-offset
  text-emphasis text-emphasis-style text-emphasis-position text-indent text-transform vertical-align direction
  flex-direction list-style-type padding padding-top padding-right padding-bottom padding-left width`.split(
    /\s+/,
  ),
);

/** Whether card content may set a property as it is. None of these can load anything or leave the card. */
export const isPlainProperty = (name: string): boolean =>
  plainProperties.has(name.replace("-webkit-", "")) || /^border(?!-image)/.test(name);

/** URLs on the web are never loaded. */
const localPicture = /url\((?!\s*["']?(?:https?:)?\/\/)/i;

/** Whether the native view supports a declaration. */
export const isSupportedDeclaration = (name: string, value: string): boolean =>
  /^(?:color|display|visibility)$/.test(name) ||
  (name.startsWith("background") && !localPicture.test(value)) ||
  (isPlainProperty(name) && !/reverse/i.test(value));

/** Text colours close to black. Pasted text brings them from the page that it was copied from. */
export const pageBlack =
  /^(black|windowtext|#([0-4])\2\2|#([0-4][\da-f])\3\3|#(?:[0-2][\da-f]){3}|rgba?\(([0-6]?\d),\s*\4,\s*\4(,\s*1)?\))$/i;

/** Backgrounds close to white, or transparent. */
export const pageWhite =
  /^(white|#fff|#(f[\da-f]){3}|transparent|none|initial|inherit|rgba?\(((24\d|25\d),?\s*){3}.*\)|rgba\(.*,\s*0\))$/i;
