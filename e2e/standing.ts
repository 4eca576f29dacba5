import { expect, type Locator } from "@playwright/test";

/** Returns an element's position once no animation moves it. Earlier touches by position would miss it. */
export async function standing(target: Locator) {
  // A closing page may still have the same element.
  await expect(target).toHaveCount(1);
  await target.scrollIntoViewIfNeeded();
  await target.evaluate(async (element) => {
    const moving = () =>
      document.getAnimations().filter(({ effect }) => {
        const carrier = (effect as KeyframeEffect).target;
        return carrier?.contains(element) && effect?.getComputedTiming().endTime !== Number.POSITIVE_INFINITY;
      });
    for (let animations = moving(); animations.length > 0; animations = moving())
      await Promise.allSettled(animations.map(({ finished }) => finished));
  });
  const { x, y, width, height } = (await target.boundingBox())!;
  return { x, y, width, height, centre: { x: x + width / 2, y: y + height / 2 } };
}
