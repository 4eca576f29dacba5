import type { HonoRequest } from "hono";

/** A file, and what it is for. Each part takes its time to read, and where one picture fits, there is room for thousands. */
const mostParts = 10;

/** The `file` that a form brings, if it is one that the app may have sent. */
export async function fileOfForm(request: HonoRequest): Promise<File | undefined> {
  const [, boundary] = /\bboundary="?([\w'()+./:=?-]+)/i.exec(request.header("content-type") ?? "") ?? [];
  if (!boundary) return undefined;
  const form = Buffer.from(await request.arrayBuffer());
  let parts = -1;
  for (let at = form.indexOf(`--${boundary}`); at >= 0; at = form.indexOf(`--${boundary}`, at + 1))
    parts += 1;
  if (parts > mostParts) return undefined;
  // What was sent could name another boundary as well.
  const headers = { "Content-Type": `multipart/form-data; boundary=${boundary}` };
  const file = (await new Response(form, { headers }).formData()).get("file");
  return file instanceof File ? file : undefined;
}
