import { largestMediaFile, MediaFileError } from "./MediaFileError";

/** The largest photos of phones have two hundred million. */
const mostPixels = 220_000_000;

/** Sharp over the whole width of a phone, and still when one zooms in. */
const longestSide = 2048;

/** Moving pictures would stand still if they were drawn anew, and drawings would lose their sharpness. */
const keptTypes: readonly string[] = ["image/gif", "image/svg+xml"];
const largestKeptFile = 8 * 1024 * 1024;

/**
 * A picture as cards store it: no larger than they can show, upright, and without what a phone writes into a photo, such
 * as the place where it was taken.
 */
export async function fitPicture(file: File): Promise<File> {
  if (file.size > largestMediaFile) throw new MediaFileError("tooLarge");
  const { width, height } = await sizeOfPicture(file);
  if (width * height > mostPixels) throw new MediaFileError("tooLarge");
  if (keptTypes.includes(file.type) && file.size <= largestKeptFile) return file;

  const scale = Math.min(1, longestSide / Math.max(width, height));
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
  // Others than photos may have parts that one sees through.
  const isPhoto = /^image\/(jpe?g|hei[cf])$/.test(file.type);
  const type = isPhoto ? "image/jpeg" : "image/webp";
  const content = await canvas.convertToBlob({ type, quality: isPhoto ? 0.85 : 0.9 });
  const name = `${file.name.replace(/\.[^.]*$/, "")}.${content.type.split("/")[1]!.replace("jpeg", "jpg")}`;
  return new File([content], name, { type: content.type });
}

/** Only the head of the file is read for it, so that a picture that would fill the memory is never unpacked. */
async function sizeOfPicture(file: Blob): Promise<{ width: number; height: number }> {
  const url = URL.createObjectURL(file);
  try {
    const image = new Image();
    await new Promise((resolve, reject) => {
      image.onload = resolve;
      image.onerror = () => reject(new MediaFileError("notAPicture"));
      image.src = url;
    });
    return { width: image.naturalWidth || longestSide, height: image.naturalHeight || longestSide };
  } finally {
    URL.revokeObjectURL(url);
  }
}
