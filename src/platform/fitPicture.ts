import { MediaFileError, maxMediaFileSize } from "./MediaFileError";

/** The best phones take photos with 200 million pixels. */
const maxPixels = 220_000_000;

/** In pixels. Sharp over the full width of a phone, even when zoomed in. */
const maxSide = 2048;

/** These are not converted: animations would stop, and vector graphics would lose their sharpness. */
const unconvertedTypes: readonly string[] = ["image/gif", "image/svg+xml"];
const maxUnconvertedFileSize = 8 * 1024 * 1024;

/**
 * Converts a picture for cards: scaled down, upright, and without metadata such as the location of a photo.
 */
export async function fitPicture(file: File): Promise<File> {
  if (file.size > maxMediaFileSize) throw new MediaFileError("tooLarge");
  const { width, height } = await sizeOfPicture(file);
  if (width * height > maxPixels) throw new MediaFileError("tooLarge");
  if (unconvertedTypes.includes(file.type) && file.size <= maxUnconvertedFileSize) return file;

  const scale = Math.min(1, maxSide / Math.max(width, height));
  const [fitWidth, fitHeight] = [width, height].map((side) => Math.max(1, Math.round(side * scale))) as [
    number,
    number,
  ];
  const bitmap = await createImageBitmap(file, {
    resizeWidth: fitWidth,
    resizeHeight: fitHeight,
    resizeQuality: "high",
  }).catch(() => {
    throw new MediaFileError("notAPicture");
  });
  const canvas = new OffscreenCanvas(fitWidth, fitHeight);
  canvas.getContext("2d")!.drawImage(bitmap, 0, 0, fitWidth, fitHeight);
  bitmap.close();
  // Pictures other than photos may have transparent parts.
  const isPhoto = /^image\/(jpe?g|hei[cf])$/.test(file.type);
  const type = isPhoto ? "image/jpeg" : "image/webp";
  const content = await canvas.convertToBlob({ type, quality: isPhoto ? 0.85 : 0.9 });
  const name = `${file.name.replace(/\.[^.]*$/, "")}.${content.type.split("/")[1]!.replace("jpeg", "jpg")}`;
  return new File([content], name, { type: content.type });
}

/** Reads only the header of the file, so that a huge picture is never decoded into memory. */
async function sizeOfPicture(file: Blob): Promise<{ width: number; height: number }> {
  const url = URL.createObjectURL(file);
  try {
    const image = new Image();
    await new Promise((resolve, reject) => {
      image.onload = resolve;
      image.onerror = () => reject(new MediaFileError("notAPicture"));
      image.src = url;
    });
    return { width: image.naturalWidth || maxSide, height: image.naturalHeight || maxSide };
  } finally {
    URL.revokeObjectURL(url);
  }
}
