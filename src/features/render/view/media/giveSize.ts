/** Sets a width for drawings that have none. In a box that fits its content, they would shrink to nothing. */
export function giveSize(image: HTMLImageElement) {
  if (image.clientWidth === 0) image.width = image.naturalWidth || 300;
}
