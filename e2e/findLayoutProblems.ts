/**
 * What readers would stumble over on the page that is shown: texts that are cut, have shrunk too
 * far, leave the screen, lie over one another or break within a word. Runs in the page.
 */
export function findLayoutProblems(body: Element): string[] {
  const { innerWidth, innerHeight } = window;
  /** Texts side by side need as much between them. */
  const GAP = 4;
  /** The smallest letters that can be read, in points. */
  const SMALLEST = 9;
  /** Pages scroll; what has less room than this is to be read at one go. */
  const FEW_LINES = 100;
  /** Between their letters lines may end. */
  const HAS_NO_BLANKS = /[\u0E00-\u0E7F\u3040-\u30FF\u3400-\u9FFF\uAC00-\uD7AF]/;

  /** The room that an element's parents leave it, and whether its content moves there. */
  const roomOf = (element: Element) => {
    const room = { left: 0, top: 0, right: innerWidth, bottom: innerHeight };
    const scrolls = { x: false, height: Number.POSITIVE_INFINITY };
    for (let parent = element.parentElement; parent; parent = parent.parentElement) {
      const { overflowX, overflowY } = getComputedStyle(parent);
      if (overflowX === "visible" && overflowY === "visible") continue;
      const { left, top, right, bottom } = parent.getBoundingClientRect();
      scrolls.x ||= /auto|scroll/.test(overflowX) && parent.scrollWidth > parent.clientWidth + 1;
      if (/auto|scroll/.test(overflowY) && parent.scrollHeight > parent.clientHeight + 1) {
        scrolls.height = Math.min(scrolls.height, parent.clientHeight);
      }
      room.left = Math.max(room.left, left);
      room.top = Math.max(room.top, top);
      room.right = Math.min(room.right, right);
      room.bottom = Math.min(room.bottom, bottom);
    }
    return { room, scrolls };
  };
  const linesOf = (from: Node, start?: number, end?: number) => {
    const range = document.createRange();
    range.selectNodeContents(from);
    if (start !== undefined) range.setStart(from, start);
    if (end !== undefined) range.setEnd(from, end);
    return [...range.getClientRects()].filter(({ width, height }) => width > 1 && height > 1);
  };
  /** The blank at a line's end belongs to no word, and hangs outside. */
  const wordsOf = (text: Element) => {
    const words: { word: string; lines: DOMRect[] }[] = [];
    const nodes = document.createTreeWalker(text, NodeFilter.SHOW_TEXT);
    while (nodes.nextNode()) {
      const node = nodes.currentNode;
      for (const { 0: word, index } of (node.nodeValue ?? "").matchAll(/[^\s\-–/]+/g)) {
        words.push({ word, lines: linesOf(node, index, index + word.length) });
      }
    }
    return words;
  };
  const isBroken = ({ word, lines }: { word: string; lines: DOMRect[] }) =>
    !HAS_NO_BLANKS.test(word) && lines.some(({ top }) => top > (lines[0]?.top ?? 0) + 4);

  const found: string[] = [];
  const seen: { text: string; lines: DOMRect[] }[] = [];
  for (const element of body.querySelectorAll("[dir=auto]")) {
    const text = element.textContent?.trim();
    if (!text || !element.checkVisibility({ opacityProperty: true, visibilityProperty: true }))
      continue;
    const { room, scrolls } = roomOf(element);
    const allLines = linesOf(element);
    // What lies outside altogether belongs to another page.
    const lines = allLines.filter(
      ({ left, right, top, bottom }) =>
        right > room.left &&
        left < room.right &&
        (top + bottom) / 2 > room.top &&
        (top + bottom) / 2 < room.bottom,
    );
    if (scrolls.height < FEW_LINES && lines.length < allLines.length) {
      found.push(`partly hidden: ${text}`);
    }
    if (lines.length === 0) continue;
    const own = element.getBoundingClientRect();
    // Tight lines leave a few points of their letters outside; one line too many is more.
    const letter = Number.parseFloat(getComputedStyle(element).fontSize);
    // The blank at a line's end hangs outside.
    const excess = lines.length > 1 ? letter / 3 : 0.5;
    if (letter * element.currentCSSZoom < SMALLEST) found.push(`too small: ${text}`);
    const isCut = ({ top, bottom }: DOMRect) => top < room.top - 0.3 || bottom > room.bottom + 0.3;
    if (scrolls.height === Number.POSITIVE_INFINITY && lines.some(isCut)) {
      found.push(`letters cut: ${text}`);
    }
    const isShortened = getComputedStyle(element).textOverflow === "ellipsis";
    const words = wordsOf(element);
    const isOutside = ({ left, right }: DOMRect) => left < room.left - 1 || right > room.right + 1;
    if (!scrolls.x && words.some((word) => word.lines.some(isOutside))) {
      found.push(`beyond its room: ${text}`);
    } else if (
      isShortened &&
      (element.scrollHeight > element.clientHeight + letter / 2 ||
        lines.some(({ left, right }) => left < own.left - excess || right > own.right + excess))
    ) {
      found.push(`cut: ${text}`);
    }
    const parent = element.parentElement as Element;
    const { paddingLeft, paddingRight } = getComputedStyle(parent);
    const place =
      parent.clientWidth - Number.parseFloat(paddingLeft) - Number.parseFloat(paddingRight);
    if (place > 0 && own.width > place + 1) found.push(`wider than its place: ${text}`);
    const button = element.closest("[role=button]")?.getBoundingClientRect();
    if (button && (own.top < button.top - 1 || own.bottom > button.bottom + 1)) {
      found.push(`higher than its button: ${text}`);
    }
    const broken = words.find(isBroken);
    if (broken) found.push(`broken: ${broken.word}`);
    for (const other of seen) {
      const isOver = lines.some((one) =>
        other.lines.some(
          (two) =>
            Math.min(one.right, two.right) - Math.max(one.left, two.left) > -GAP &&
            Math.min(one.bottom, two.bottom) - Math.max(one.top, two.top) >
              0.4 * Math.min(one.height, two.height),
        ),
      );
      if (isOver) found.push(`over each other: ${other.text} | ${text}`);
    }
    seen.push({ text, lines });
  }
  return found;
}
