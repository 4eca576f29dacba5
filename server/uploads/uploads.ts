import { randomUUID } from "node:crypto";
import { sql } from "kysely";
import { apiCodes } from "../../src/core/net/contract/endpoint";
import { maxPictureSize, uploadFile } from "../../src/core/net/contract/uploads";
import type { Text } from "../../src/core/text/Text";
import { checkDiskSpace } from "../core/freeDiskSpace";
import { badRequest, Refusal, tooManyRequests } from "../core/Refusal";
import { type AttemptTables, exceedsRateLimit } from "../core/rateLimit";
import { defineFeature } from "../core/ServerFeature";
import { streamPieces } from "../core/streamPieces";
import type { Migrations } from "../database/migrate";
import type { Database } from "../database/openDatabase";

export interface UploadTables {
  uploads: {
    name: string;
    content: Buffer;
    /** Whether a ticket uses it. Other uploads are deleted after a day. */
    is_kept: boolean;
    created_at: Date;
  };
}

const migrations: Migrations = {
  "1 uploads": [
    `CREATE TABLE uploads (
      name text PRIMARY KEY,
      content bytea NOT NULL,
      is_kept boolean NOT NULL,
      created_at timestamptz NOT NULL
    )`,
    "CREATE INDEX uploads_left_over ON uploads (created_at) WHERE NOT is_kept",
  ],
  // Pictures are compressed already. Without further compression, PostgreSQL can read a piece of a value.
  "2 pieces": ["ALTER TABLE uploads ALTER content SET STORAGE EXTERNAL"],
};

const texts = {
  noPicture: { zh: "请选择 JPG、PNG、WebP 或 GIF 图片", en: "Choose a JPG, PNG, WebP or GIF image" },
  tooMany: { zh: "今天上传的图片过多，请明天再试", en: "Too many images today. Please try again tomorrow." },
} satisfies Record<string, Text>;

const day = 24 * 3600_000;
/** Rate limit. Many phones may share an address, but more pictures could fill the disk within days. */
const maxUploads = { network: 300, per: "day" } as const;

/** Types are detected by the first bytes, because names can be wrong. */
const kinds = [
  { extension: "png", type: "image/png", start: /^\x89PNG\r\n\x1a\n/ },
  { extension: "jpg", type: "image/jpeg", start: /^\xff\xd8\xff/ },
  { extension: "gif", type: "image/gif", start: /^GIF8[79]a/ },
  { extension: "webp", type: "image/webp", start: /^RIFF[\s\S]{4}WEBP/ },
] as const;

const folder = "/uploads/";
const pieceSize = 128 * 1024;

/** Marks uploaded pictures as used. Throws if one does not exist. */
export async function keepUploads(
  database: Database<UploadTables>,
  addresses: readonly string[],
): Promise<void> {
  for (const address of addresses) {
    const found = await database
      .updateTable("uploads")
      .set({ is_kept: true })
      .where("name", "=", address.startsWith(folder) ? address.slice(folder.length) : "")
      .returning("name")
      .executeTakeFirst();
    if (!found) throw badRequest("images");
  }
}

export const uploads = defineFeature<UploadTables & AttemptTables>({
  name: "uploads",
  migrations,
  tidy: ({ database, now }) =>
    database
      .deleteFrom("uploads")
      .where("is_kept", "=", false)
      .where("created_at", "<", new Date(now() - day))
      .execute(),
  serve(api, { database, settings, now }) {
    async function admit() {
      await checkDiskSpace(settings.dataFolder);
      if (await exceedsRateLimit("uploads", { database, now: now(), limit: maxUploads }))
        throw tooManyRequests(texts.tooMany);
    }
    api.receive(uploadFile, { maxSize: maxPictureSize, admit }, async (file) => {
      const content = Buffer.from(await file.arrayBuffer());
      const start = content.subarray(0, 12).toString("latin1");
      const kind = kinds.find((each) => each.start.test(start));
      if (!kind) throw new Refusal(apiCodes.badRequest, texts.noPicture);
      const name = `${randomUUID()}.${kind.extension}`;
      await database
        .insertInto("uploads")
        .values({ name, content, is_kept: false, created_at: new Date(now()) })
        .execute();
      return { url: folder + name };
    });

    api.http.get(`${folder}:name`, async (context) => {
      const picture = database.selectFrom("uploads").where("name", "=", context.req.param("name"));
      const found = await picture.select(sql<number>`length(content)`.as("size")).executeTakeFirst();
      const kind = kinds.find(({ extension }) => context.req.path.endsWith(`.${extension}`));
      if (!found || !kind) return context.notFound();
      const body = streamPieces(found.size, async ({ from }) => {
        const piece = sql<Buffer>`substring(content FROM ${from + 1}::int FOR ${pieceSize}::int)`.as("piece");
        const read = await picture.select(piece).executeTakeFirst();
        return read && new Uint8Array(read.piece);
      });
      return context.body(body, 200, {
        "Content-Length": String(found.size),
        "Content-Type": kind.type,
        "Cache-Control": "private, max-age=31536000, immutable",
      });
    });
  },
});
