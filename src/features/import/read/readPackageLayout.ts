import { decompress } from "fzstd";
import { AppLogger } from "../../../core/AppLogger";
import { Refusal } from "../../../core/db/engine/DatabaseError";
import { jsonMap } from "../../../core/text/JsonCodec";
import { isZipBomb, type PackageArchive, readAll } from "./PackageArchive";
import { ProtobufMessage } from "./ProtobufMessage";
import { texts } from "./texts";
import { unpackZstd } from "./unpackZstd";

/** A media file of a package. */
export interface PackageMedia {
  /** The name that the notes use. */
  readonly name: string;
  /** The name inside the archive. */
  readonly member: string;
  /** The unpacked length in bytes. */
  readonly size: number;
}

export interface PackageLayout {
  /** The member that contains the database. */
  readonly collection: string;
  /** The newer layout compresses the database and each media file with zstd. */
  readonly isZstd: boolean;
  readonly media: readonly PackageMedia[];
}

const newestVersion = 3;
const maxMediaListSize = 64 * 1024 * 1024;

export async function readPackageLayout(archive: PackageArchive): Promise<PackageLayout> {
  const version = archive.has("meta") ? await readVersion(archive) : 0;
  if (version > newestVersion) throw new Refusal(texts.newerLayout);
  // The newer layout also contains an old database, with a single note that asks to update the program.
  const names = ["collection.anki21b", "collection.anki21", "collection.anki2"];
  const collection = names.find((name) => archive.has(name));
  if (!collection || (version === newestVersion && collection !== names[0]))
    throw new Refusal(texts.noCollection);
  const isZstd = collection === names[0];
  if (!archive.has("media")) return { collection, isZstd, media: [] };
  const listedMedia = await readMedia(archive, isZstd).catch((error) => {
    AppLogger.warning("[Import] The media list cannot be read", error);
    throw new Refusal(texts.damagedMediaList);
  });
  const media = listedMedia.filter(({ member }) => archive.has(member));
  if (media.some(({ member, size }) => isZipBomb({ ...archive.sizesOf(member), uncompressedSize: size })))
    throw new Refusal(texts.outOfProportion);
  return { collection, isZstd, media };
}

const readMedia = (archive: PackageArchive, isZstd: boolean) =>
  isZstd ? readMediaList(archive) : readMediaMap(archive);

export async function readMediaFile(
  archive: PackageArchive,
  { isZstd }: PackageLayout,
  { member, size }: PackageMedia,
): Promise<Uint8Array<ArrayBuffer>> {
  const packed = await archive.read(member);
  return isZstd ? (decompress(packed, new Uint8Array(size)) as Uint8Array<ArrayBuffer>) : packed;
}

async function readVersion(archive: PackageArchive): Promise<number> {
  try {
    return new ProtobufMessage(await archive.read("meta")).number(1) ?? 0;
  } catch (error) {
    AppLogger.warning("[Import] The package's version cannot be read", error);
    throw new Refusal(texts.newerLayout);
  }
}

async function readMediaMap(archive: PackageArchive): Promise<PackageMedia[]> {
  const map = jsonMap.read(JSON.parse(new TextDecoder().decode(await archive.read("media"))));
  return Object.entries(map).map(([member, name]) => ({
    name: String(name),
    member,
    size: archive.has(member) ? archive.sizesOf(member).uncompressedSize : 0,
  }));
}

async function readMediaList(archive: PackageArchive): Promise<PackageMedia[]> {
  const packed = await archive.stream("media");
  const list = await readAll(packed.pipeThrough(unpackZstd(maxMediaListSize)));
  return new ProtobufMessage(list).messages(1).map((entry, position) => ({
    name: entry.text(1),
    member: String(position),
    size: entry.number(2) ?? 0,
  }));
}
