const reference = /url\(\s*(?:"([^"]*)"|'([^']*)'|&quot;(.*?)&quot;|([^)"'\s]*))\s*\)/g;

const asDataUri = (blob: Blob): Promise<string> =>
  new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(reader.result as string);
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(blob);
  });

/** Puts the fonts and pictures that styles refer to into the text itself; a missing one stays as written. */
export async function inlineStyleFiles(
  text: string,
  read: (reference: string) => Promise<Blob | undefined>,
): Promise<string> {
  const files = new Map<string, string>();
  for (const [whole, ...names] of text.matchAll(reference)) {
    const name = names.find((each) => each !== undefined) ?? "";
    if (files.has(whole) || /^(data:|#)/i.test(name)) continue;
    const blob = await read(name);
    if (blob) files.set(whole, `url(${await asDataUri(blob)})`);
  }
  return text.replace(reference, (whole) => files.get(whole) ?? whole);
}
