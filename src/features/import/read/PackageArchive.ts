import { type FileEntry, type Reader, ZipReader } from "@zip.js/zip.js/lib/zip-core-reader.js";
import { AppLogger } from "../../../core/AppLogger";
import { Refusal } from "../../../core/db/engine/DatabaseError";
import { texts } from "./texts";

type Bytes = Uint8Array<ArrayBuffer>;

const megabyte = 1024 * 1024;

/** In bytes. */
type Sizes = Pick<FileEntry, "compressedSize" | "uncompressedSize">;

/** Reads a file in large blocks: each read takes the browser a millisecond, and most members are small. */
class ReadAhead {
  private start = 0;
  private end = 0;
  private bytes: Promise<Bytes> = Promise.resolve(new Uint8Array());

  constructor(private readonly file: Blob) {}

  get size() {
    return this.file.size;
  }

  async readUint8Array(index: number, length: number): Promise<Bytes> {
    const end = Math.min(index + length, this.size);
    if (index < this.start || end > this.end) {
      this.start = index;
      this.end = Math.max(end, Math.min(index + 4 * megabyte, this.size));
      this.bytes = this.file
        .slice(this.start, this.end)
        .arrayBuffer()
        .then((buffer) => new Uint8Array(buffer));
    }
    const from = this.start;
    return (await this.bytes).subarray(index - from, end - from);
  }
}

/** Reads the members of a zip file. They are never unpacked to paths, so their names can do no harm. */
export class PackageArchive {
  private constructor(
    private readonly file: Blob,
    private readonly source: ReadAhead,
    private readonly members: ReadonlyMap<string, FileEntry>,
  ) {}

  static async open(file: Blob): Promise<PackageArchive> {
    const source = new ReadAhead(file);
    const isZip = String.fromCharCode(...(await source.readUint8Array(0, 4))) === "PK\x03\x04";
    if (!isZip) throw new Refusal(texts.notAPackage);
    try {
      const reader = new ZipReader(source as unknown as Reader<Blob>, { strictness: "tolerant" });
      const entries = await reader.getEntries();
      if (entries.some((entry) => entry.encrypted)) throw new Refusal(texts.encrypted);
      const files = entries.filter((entry) => !entry.directory) as FileEntry[];
      const unpacked = files.reduce((sum, entry) => sum + entry.uncompressedSize, 0);
      if (files.some(isZipBomb) || unpacked > largestReasonableSize(file.size, 1024 * megabyte))
        throw new Refusal(texts.outOfProportion);
      return new PackageArchive(file, source, new Map(files.map((entry) => [entry.filename, entry])));
    } catch (error) {
      if (error instanceof Refusal) throw error;
      AppLogger.warning("[Import] The zip file's directory cannot be read", error);
      throw new Refusal(texts.cutOff);
    }
  }

  names(): string[] {
    return [...this.members.keys()];
  }

  has(name: string): boolean {
    return this.members.has(name);
  }

  sizesOf(name: string): Sizes {
    return this.member(name);
  }

  async read(name: string): Promise<Bytes> {
    const entry = this.member(name);
    const packed = await this.source.readUint8Array(await this.startOf(entry), entry.compressedSize);
    if (entry.compressionMethod === 0) return packed;
    return readAll(unpack(entry, new Blob([packed]).stream()));
  }

  /** For members that may be too large for the memory. `onRead` gets the compressed size of each chunk. */
  async stream(name: string, onRead?: (size: number) => void): Promise<ReadableStream<Bytes>> {
    const entry = this.member(name);
    const start = await this.startOf(entry);
    const packed = this.file.slice(start, start + entry.compressedSize).stream();
    const count = new TransformStream<Bytes, Bytes>({
      transform(chunk, controller) {
        onRead?.(chunk.length);
        controller.enqueue(chunk);
      },
    });
    return unpack(entry, packed.pipeThrough(count));
  }

  private member(name: string): FileEntry {
    const entry = this.members.get(name);
    if (!entry) throw new Error(`The package has no member ${name}`);
    return entry;
  }

  /** Returns where a member's data start. The header before them may be longer than the directory says. */
  private async startOf({ offset }: FileEntry): Promise<number> {
    const header = await this.source.readUint8Array(offset, 30);
    const lengthAt = (index: number) => header[index]! + 256 * header[index + 1]!;
    return offset + header.length + lengthAt(26) + lengthAt(28);
  }
}

function unpack(
  { compressionMethod, uncompressedSize }: FileEntry,
  packed: ReadableStream<Bytes>,
): ReadableStream<Bytes> {
  if (compressionMethod === 0) return packed;
  if (compressionMethod !== 8) throw new Refusal(texts.notAPackage);
  return packed.pipeThrough(new DecompressionStream("deflate-raw")).pipeThrough(upTo(uncompressedSize));
}

/** Throws if more bytes arrive than announced. */
function upTo(size: number): TransformStream<Bytes, Bytes> {
  let length = 0;
  return new TransformStream({
    transform(chunk, controller) {
      length += chunk.length;
      if (length > size) throw new Refusal(texts.outOfProportion);
      controller.enqueue(chunk);
    },
  });
}

export async function readAll(stream: ReadableStream<Bytes>): Promise<Bytes> {
  return new Uint8Array(await new Response(stream).arrayBuffer());
}

/** Against zip bombs: real cards and media shrink to a tenth at best. Up to `harmless`, any ratio is fine. */
export function largestReasonableSize(packed: number, harmless = 32 * megabyte): number {
  return Math.max(harmless, 200 * packed);
}

export function isZipBomb({ compressedSize, uncompressedSize }: Sizes): boolean {
  return uncompressedSize > largestReasonableSize(compressedSize);
}
