/**
 * Finds text with layout problems, for example truncated, overlapping or very small text. Returns a
 * description of each problem. Runs in the page.
 */
export function findLayoutProblems(body: Element): string[] {
  const { innerWidth, innerHeight } = window;
  /** Minimum horizontal gap between two pieces of text, in points. */
  const MIN_TEXT_GAP = 4;
  /** Smallest legible font size, in points. */
  const MIN_FONT_SIZE = 9;
  /** Scroll areas shorter than this, in points, must show their whole text without scrolling. */
  const MIN_SCROLL_AREA_HEIGHT = 100;
  /** Scripts in which lines can break without a space: Thai, Japanese, Chinese and Korean. */
  const SCRIPTS_WITHOUT_SPACES = /[\u0E00-\u0E7F\u3040-\u30FF\u3400-\u9FFF\uAC00-\uD7AF]/;

  /**
   * Returns the area in which the element can be visible, and how its ancestors can be scrolled.
   * Outside this area, the element is clipped or off screen.
   */
  const getAvailableArea = (element: Element) => {
    const area = { left: 0, top: 0, right: innerWidth, bottom: innerHeight };
    const scrolling = { isHorizontal: false, visibleHeight: Number.POSITIVE_INFINITY };
    for (let parent = element.parentElement; parent; parent = parent.parentElement) {
      const { overflowX, overflowY } = getComputedStyle(parent);
      if (overflowX === "visible" && overflowY === "visible") continue;
      const { left, top, right, bottom } = parent.getBoundingClientRect();
      scrolling.isHorizontal ||=
        /auto|scroll/.test(overflowX) && parent.scrollWidth > parent.clientWidth + 1;
      if (/auto|scroll/.test(overflowY) && parent.scrollHeight > parent.clientHeight + 1) {
        scrolling.visibleHeight = Math.min(scrolling.visibleHeight, parent.clientHeight);
      }
      area.left = Math.max(area.left, left);
      area.top = Math.max(area.top, top);
      area.right = Math.min(area.right, right);
      area.bottom = Math.min(area.bottom, bottom);
    }
    return { area, scrolling };
  };
  const getLineBounds = (node: Node, start?: number, end?: number) => {
    const range = document.createRange();
    range.selectNodeContents(node);
    if (start !== undefined) range.setStart(node, start);
    if (end !== undefined) range.setEnd(node, end);
    return [...range.getClientRects()].filter(({ width, height }) => width > 1 && height > 1);
  };
  /**
   * Returns the bounds of each word, one rectangle per line. Omits spaces, because a trailing space
   * may extend beyond the element.
   */
  const getWords = (text: Element) => {
    const words: { word: string; lines: DOMRect[] }[] = [];
    const nodes = document.createTreeWalker(text, NodeFilter.SHOW_TEXT);
    while (nodes.nextNode()) {
      const node = nodes.currentNode;
      for (const { 0: word, index } of (node.nodeValue ?? "").matchAll(/[^\s\-–/]+/g)) {
        words.push({ word, lines: getLineBounds(node, index, index + word.length) });
      }
    }
    return words;
  };
  const isBrokenWord = ({ word, lines }: { word: string; lines: DOMRect[] }) =>
    !SCRIPTS_WITHOUT_SPACES.test(word) && lines.some(({ top }) => top > (lines[0]?.top ?? 0) + 4);

  const problems: string[] = [];
  const checkedTexts: { text: string; lines: DOMRect[] }[] = [];
  for (const element of body.querySelectorAll("[dir=auto]")) {
    const text = element.textContent?.trim();
    if (!text || !element.checkVisibility({ opacityProperty: true, visibilityProperty: true }))
      continue;
    const { area, scrolling } = getAvailableArea(element);
    const allLines = getLineBounds(element);
    // Ignore lines that are mostly outside the visible area. They belong to another screen or can
    // be scrolled into view.
    const lines = allLines.filter(
      ({ left, right, top, bottom }) =>
        right > area.left &&
        left < area.right &&
        (top + bottom) / 2 > area.top &&
        (top + bottom) / 2 < area.bottom,
    );
    if (scrolling.visibleHeight < MIN_SCROLL_AREA_HEIGHT && lines.length < allLines.length) {
      problems.push(`partly hidden: ${text}`);
    }
    if (lines.length === 0) continue;
    const bounds = element.getBoundingClientRect();
    const fontSize = Number.parseFloat(getComputedStyle(element).fontSize);
    // Horizontal tolerance, because the trailing space of a wrapped line extends beyond the
    // element.
    const tolerance = lines.length > 1 ? fontSize / 3 : 0.5;
    if (fontSize * element.currentCSSZoom < MIN_FONT_SIZE) problems.push(`too small: ${text}`);
    const isClippedLine = ({ top, bottom }: DOMRect) =>
      top < area.top - 0.3 || bottom > area.bottom + 0.3;
    if (scrolling.visibleHeight === Number.POSITIVE_INFINITY && lines.some(isClippedLine)) {
      problems.push(`letters clipped: ${text}`);
    }
    const hasEllipsis = getComputedStyle(element).textOverflow === "ellipsis";
    const words = getWords(element);
    const isOutsideArea = ({ left, right }: DOMRect) =>
      left < area.left - 1 || right > area.right + 1;
    if (!scrolling.isHorizontal && words.some((word) => word.lines.some(isOutsideArea))) {
      problems.push(`outside its container: ${text}`);
    } else if (
      hasEllipsis &&
      // Tolerate half the font size, because letters overflow the element if the line height is
      // small.
      (element.scrollHeight > element.clientHeight + fontSize / 2 ||
        lines.some(
          ({ left, right }) => left < bounds.left - tolerance || right > bounds.right + tolerance,
        ))
    ) {
      problems.push(`truncated: ${text}`);
    }
    const parent = element.parentElement as Element;
    const { paddingLeft, paddingRight } = getComputedStyle(parent);
    const availableWidth =
      parent.clientWidth - Number.parseFloat(paddingLeft) - Number.parseFloat(paddingRight);
    if (availableWidth > 0 && bounds.width > availableWidth + 1)
      problems.push(`wider than its parent: ${text}`);
    const buttonBounds = element.closest("[role=button]")?.getBoundingClientRect();
    if (
      buttonBounds &&
      (bounds.top < buttonBounds.top - 1 || bounds.bottom > buttonBounds.bottom + 1)
    ) {
      problems.push(`taller than its button: ${text}`);
    }
    const brokenWord = words.find(isBrokenWord);
    if (brokenWord) problems.push(`broken within the word: ${brokenWord.word}`);
    for (const otherText of checkedTexts) {
      const isOverlapping = lines.some((a) =>
        otherText.lines.some(
          (b) =>
            Math.min(a.right, b.right) - Math.max(a.left, b.left) > -MIN_TEXT_GAP &&
            Math.min(a.bottom, b.bottom) - Math.max(a.top, b.top) >
              0.4 * Math.min(a.height, b.height),
        ),
      );
      if (isOverlapping) problems.push(`overlapping: ${otherText.text} | ${text}`);
    }
    checkedTexts.push({ text, lines });
  }
  return problems;
}
