import Ocr, {
  FileUtilsBase,
  ImageRawBase,
  type ImageRawData,
  type LineImage,
  registerBackend,
} from "@gutenye/ocr-common";
import { env, InferenceSession } from "onnxruntime-web/wasm";
import { findLineBoxes, type LineBox } from "./findLineBoxes";
import { inReadingOrder } from "./inReadingOrder";
import { ocrFiles } from "./ocrFiles";

/** Worker for text recognition. A page takes a second or two, and would block the app. */

class FileUtils extends FileUtilsBase {
  static override async read(url: string): Promise<string> {
    return (await fetch(url)).text();
  }
}

const maxDetectionSide = 960;
/** The library stretches pictures to multiples of this size. The lines would no longer match the photo. */
const step = 32;

/** Lines are stretched, since the model skips letters in print as narrow as that of books. */
const stretchFactor = 1.7;

/** Replaces the library's picture class, which does not work in workers. */
class ImageRaw extends ImageRawBase {
  private drawing?: OffscreenCanvas;
  /** Lines are detected in a small copy, which is much faster, and recognized in the original photo. */
  private photo?: ImageBitmap;
  private photoScale = 1;

  private get canvas(): OffscreenCanvas {
    if (this.drawing) return this.drawing;
    this.drawing = new OffscreenCanvas(this.width, this.height);
    const pixels = new ImageData(Uint8ClampedArray.from(this.data), this.width, this.height);
    this.drawing.getContext("2d")!.putImageData(pixels, 0, 0);
    return this.drawing;
  }

  static async open(url: string): Promise<ImageRaw> {
    const bitmap = await createImageBitmap(await (await fetch(url)).blob());
    const scale = Math.min(1, maxDetectionSide / Math.max(bitmap.width, bitmap.height));
    const [width, height] = [bitmap.width * scale, bitmap.height * scale];
    const roundUpToStep = (side: number) => Math.ceil(side / step) * step;
    const small = paintImage(roundUpToStep(width), roundUpToStep(height), (context) =>
      context.drawImage(bitmap, 0, 0, width, height),
    );
    small.photo = bitmap;
    small.photoScale = 1 / scale;
    return small;
  }

  async resize({ width, height }: { width?: number; height: number }): Promise<ImageRaw> {
    // Both sides are only given for the detection, and are those from `open`.
    if (width !== undefined) return this.withNormalizedColours();
    const newWidth = Math.max(1, Math.round((this.width / this.height) * height * stretchFactor));
    return paintImage(newWidth, height, (context) => context.drawImage(this.canvas, 0, 0, newWidth, height));
  }

  /** The library omits this step, and then finds no text in dim photos. */
  private withNormalizedColours(): ImageRaw {
    const means = [0.485, 0.456, 0.406];
    const spreads = [0.229, 0.224, 0.225];
    const data = Float32Array.from(this.data, (value, index) => {
      const colour = index % 4;
      return colour === 3 ? value : ((value / 255 - means[colour]!) / spreads[colour]!) * 255;
    });
    const prepared = new ImageRaw({ data: data as never, width: this.width, height: this.height });
    prepared.photo = this.photo;
    prepared.photoScale = this.photoScale;
    return prepared;
  }

  /** Cuts out one line, and rotates it to horizontal. */
  cutOut({ centre, width, height, angle, bends = [0] }: LineBox): ImageRaw {
    const photo = this.photo ?? this.canvas;
    const scale = this.photoScale;
    const isUpright = height >= 1.5 * width;
    // With a smaller margin, the model misses the spaces between words.
    const room = 0.6 * Math.min(width, height);
    const [long, high] = (isUpright ? [height, width] : [width, height]).map(
      (side) => (side + room) * scale,
    ) as [number, number];
    return paintImage(Math.ceil(long), Math.ceil(high), (context) => {
      const part = long / bends.length;
      for (const [index, bend] of bends.entries()) {
        context.save();
        context.beginPath();
        context.rect(index * part, 0, part, high);
        context.clip();
        context.translate(long / 2, high / 2 - bend * scale);
        context.rotate(isUpright ? -angle - Math.PI / 2 : -angle);
        context.drawImage(photo, -centre.x * scale, -centre.y * scale);
        context.restore();
      }
    });
  }
}

function paintImage(
  width: number,
  height: number,
  draw: (context: OffscreenCanvasRenderingContext2D) => void,
): ImageRaw {
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext("2d", { willReadFrequently: true })!;
  context.imageSmoothingQuality = "high";
  // Transparent areas would become black, like the letters.
  context.fillStyle = "white";
  context.fillRect(0, 0, width, height);
  draw(context);
  return new ImageRaw({ data: context.getImageData(0, 0, width, height).data, width, height });
}

/**
 * Replaces the library's function, which would load OpenCV (10 MB). The library joins boxes at the same
 * height, so each row gets its own.
 */
async function splitIntoLineImages(marked: ImageRawData, photo: ImageRaw): Promise<LineImage[]> {
  return inReadingOrder(findLineBoxes(marked)).flatMap((row, y) =>
    row.map((line, x) => ({ box: squareAt(x, 2 * y), image: photo.cutOut(line) })),
  );
}

/** Clockwise from the upper left. */
const squareAt = (x: number, y: number) => [
  [x, y],
  [x + 1, y],
  [x + 1, y + 1],
  [x, y + 1],
];

async function load(): Promise<Ocr> {
  env.wasm.wasmPaths = { wasm: ocrFiles.engine.url };
  env.wasm.numThreads = 1;
  registerBackend({ FileUtils, ImageRaw, InferenceSession, splitIntoLineImages } as never);
  return Ocr.create({
    models: {
      detectionPath: ocrFiles.detection.url,
      recognitionPath: ocrFiles.recognition.url,
      dictionaryPath: ocrFiles.dictionary.url,
    },
  });
}

/** In vertical Chinese, the model reads full stops as degree signs. */
const withFullStops = (text: string) => text.replace(/(?<=\p{Script=Han})°/gu, "。");

let recogniser: Promise<Ocr> | undefined;

self.addEventListener("message", async ({ data: { id, url } }: MessageEvent<{ id: number; url: string }>) => {
  try {
    recogniser ??= load();
    const lines = await (await recogniser).detect(url);
    self.postMessage({ id, text: lines.map(({ text }) => withFullStops(text)).join("\n") });
  } catch (error) {
    recogniser = undefined;
    self.postMessage({ id, failure: String(error) });
  }
});
