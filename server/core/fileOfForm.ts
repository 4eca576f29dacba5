import type { HonoRequest } from "hono";

/** The app sends two: `file` and `biz_type`. Parsing thousands of small ones would block the process. */
const maxParts = 10;

/** Returns the `file` of a form, or `undefined` if it has none or too many parts. */
export async function fileOfForm(request: HonoRequest): Promise<File | undefined> {
  const [, boundary] = /\bboundary="?([\w'()+./:=?-]+)/i.exec(request.header("content-type") ?? "") ?? [];
  if (!boundary) return undefined;
  const form = Buffer.from(await request.arrayBuffer());
  let parts = -1;
  for (let at = form.indexOf(`--${boundary}`); at >= 0; at = form.indexOf(`--${boundary}`, at + 1))
    parts += 1;
  if (parts > maxParts) return undefined;
  // The original header could name a second boundary, whose parts were not counted.
  const headers = { "Content-Type": `multipart/form-data; boundary=${boundary}` };
  const file = (await new Response(form, { headers }).formData()).get("file");
  return file instanceof File ? file : undefined;
}
