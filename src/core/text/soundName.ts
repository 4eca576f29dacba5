/** The name in `[sound:…]`, as a part of a pattern: it may hold brackets of its own, as in "word [2].mp3". */
export const soundName = String.raw`(?:\[[^[\]]{0,100}\]|[^\]]){0,300}`;
