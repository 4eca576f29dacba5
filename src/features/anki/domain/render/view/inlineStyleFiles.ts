const reference = /url\(\s*(?:"([^"]*)"|'([^']*)'|([^)"'\s]*))\s*\)/g;

const asDataUri = (blob: Blob): Promise<string> =>
  new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(reader.result as string);
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(blob);
  });

/** Puts the fonts and pictures that a style sheet refers to into the sheet itself; a missing one stays as written. */
export async function inlineStyleFiles(
  css: string,
  read: (reference: string) => Promise<Blob | undefined>,
): Promise<string> {
  const files = new Map<string, string>();
  for (const [whole, ...names] of css.matchAll(reference)) {
    const name = names.find((each) => each !== undefined) ?? "";
    if (files.has(whole) || /^(data:|#)/i.test(name)) continue;
    const blob = await read(name);
    if (blob) files.set(whole, `url("${await asDataUri(blob)}")`);
  }
  return css.replace(reference, (whole) => files.get(whole) ?? whole);
}
