import { AppLogger } from "../../../core/AppLogger";
import { databaseErrorKind, Refusal } from "../../../core/db/engine/DatabaseError";
import type { JobContext } from "../../../core/db/engine/DatabaseServer";
import type { SqliteConnection } from "../../../core/db/engine/SqliteConnection";
import type { MediaStore } from "../../../platform/MediaStore";
import { isFileGone } from "./isFileGone";
import { largestReasonableSize, PackageArchive } from "./PackageArchive";
import type { OpenPackageDatabase, PackageDatabase } from "./packageDatabase";
import type { ImportProgress, PackageFile } from "./packageImport";
import { type PackageLayout, readPackageLayout } from "./readPackageLayout";
import { readSourceCollection, type SourceCollection } from "./readSourceCollection";
import { texts } from "./texts";
import { unpackZstd } from "./unpackZstd";
import { isVPack, readVPackContainer } from "./vpackContainer";

export interface ImportPlatform {
  readonly media: MediaStore;
  readonly openDatabase: OpenPackageDatabase;
  /** In bytes. */
  readonly freeSpace: () => Promise<number>;
  /** Epoch milliseconds. */
  readonly now: () => number;
}

export interface OpenPackage {
  readonly archive: PackageArchive;
  readonly layout: PackageLayout;
  readonly database: PackageDatabase;
  readonly collection: SourceCollection;
  /** The package's own name, or the full names of its decks. */
  readonly names: readonly string[];
  /** The package is from the market, so its author's schedule is not imported. */
  readonly isOfMarket: boolean;
}

/** Checks a package and unpacks its database, but not its media. Throws a `Refusal` if anything is wrong. */
export async function openPackage(
  { file, marketName }: PackageFile,
  { openDatabase, freeSpace, media }: ImportPlatform,
  { read, report, signal }: JobContext<ImportProgress>,
): Promise<OpenPackage> {
  const container = (await isVPack(file)) ? await readVPackContainer(file) : undefined;
  const archive = await PackageArchive.open(container?.apkg ?? file);
  const layout = await readPackageLayout(archive);
  const { compressedSize } = archive.sizesOf(layout.collection);
  let readSize = 0;
  const member = await archive.stream(layout.collection, (size) => {
    signal.throwIfAborted();
    readSize += size;
    report(readSize / compressedSize);
  });
  const content = layout.isZstd
    ? member.pipeThrough(unpackZstd(largestReasonableSize(compressedSize)))
    : member;
  const sqlite = await read((connection) => connection.sqlite);
  let database: PackageDatabase | undefined;
  try {
    database = await openDatabase(sqlite, content);
    const collection = readSourceCollection(database.connection, {
      isOwn: !!container,
      deckName: marketName ?? container?.name,
    });
    const present = new Set(await media.names());
    const newMedia = layout.media.filter(({ name }) => !present.has(name));
    const needed = sizeOf(database.connection) + newMedia.reduce((sum, { size }) => sum + size, 0);
    const free = await freeSpace();
    if (needed > free) throw new Refusal(texts.noSpace(inMegabytes(needed), inMegabytes(free)));
    const isOfMarket = marketName !== undefined || !!container;
    const names = container ? [container.name] : collection.topDecks.map(({ name }) => name);
    return { archive, layout, database, collection, names: names.filter(Boolean) as string[], isOfMarket };
  } catch (error) {
    await database?.close();
    signal.throwIfAborted();
    if (error instanceof Refusal || isFileGone(error) || databaseErrorKind(error) === "full") throw error;
    AppLogger.warning("[Import] The package's database cannot be read", error);
    throw new Refusal(texts.damagedCollection);
  }
}

function sizeOf(connection: SqliteConnection): number {
  const [sizes] = connection.rows<{ pages: number; size: number }>(
    "SELECT page_count AS pages, page_size AS size FROM pragma_page_count, pragma_page_size",
  );
  return sizes!.pages * sizes!.size;
}

const inMegabytes = (bytes: number) => `${Math.ceil(bytes / 1024 / 1024)} MB`;
