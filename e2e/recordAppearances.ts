import type { FrameLocator } from "playwright-core";

/** Returns the distinct positions and opacities of a text during its first 20 frames. */
export const recordAppearances = (app: FrameLocator, text: string) =>
  app.locator("body").evaluate(async (body, text) => {
    const appearances = new Set<string>();
    for (let frameCount = 0; frameCount < 20; ) {
      await new Promise(requestAnimationFrame);
      const element = body.ownerDocument.evaluate(
        `//*[text()="${text}"]`,
        body,
        null,
        XPathResult.FIRST_ORDERED_NODE_TYPE,
      ).singleNodeValue as Element | null;
      if (!element) continue;
      frameCount++;
      let opacity = 1;
      for (let ancestor: Element | null = element; ancestor; ancestor = ancestor.parentElement) {
        opacity *= Number(getComputedStyle(ancestor).opacity);
      }
      const { left, top } = element.getBoundingClientRect();
      appearances.add(`${Math.round(left)} ${Math.round(top)} ${opacity.toFixed(2)}`);
    }
    return [...appearances];
  }, text);
