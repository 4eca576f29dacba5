/** A pattern for the name in `[sound:…]`, which may contain brackets: "word [2].mp3". */
export const soundName = String.raw`(?:\[[^[\]]{0,100}\]|[^\]]){0,300}`;
