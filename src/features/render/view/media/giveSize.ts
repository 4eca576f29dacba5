/** Many drawings have no size of their own. In a box that is as large as what it holds, they would shrink to nothing. */
export function giveSize(image: HTMLImageElement) {
  if (image.clientWidth === 0) image.width = image.naturalWidth || 300;
}
