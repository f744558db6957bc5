import type { Point } from "../PhoneInBrowser";

export interface VisibleControl extends Point {
  name: string;
  role: string;
  /** Whether the control is already selected. If so, a press may have no effect. */
  isSelected: boolean;
  isOn: boolean;
}

export interface ScreenContent {
  controls: VisibleControl[];
  texts: string[];
  /** IDs of the keyboards that are visible in the keyboard settings. */
  keyboards: string[];
  /** Layout and accessibility problems, such as overlapping texts or controls without a name. */
  problems: string[];
  /**
   * Whether an overlay covers the screen or a text field has the focus. A focused search field
   * replaces the screen's title.
   */
  hasOverlay: boolean;
  /** Whether the keyboard is open. Going back then closes the keyboard first. */
  isKeyboardVisible: boolean;
}

/**
 * Returns the main app's visible texts and controls, and any problems with them. Runs in the
 * simulator's page.
 */
export function readScreen(): ScreenContent {
  interface Bounds {
    left: number;
    top: number;
    right: number;
    bottom: number;
  }
  const frame = document.querySelector<HTMLIFrameElement>("iframe[name=main]");
  const page = frame?.contentDocument;
  if (!frame || !page)
    return {
      controls: [],
      texts: [],
      keyboards: [],
      hasOverlay: false,
      isKeyboardVisible: false,
      problems: ["The main app's frame is missing."],
    };
  const statusBarHeight =
    document.querySelector(".status-bar")?.getBoundingClientRect().height ?? 0;
  const frameBounds = frame.getBoundingClientRect();

  /** Returns an element's text without the invisible characters that set the text direction. */
  const getText = (element: Element) => element.textContent?.replace(/[\u200e\u200f]/g, "") ?? "";
  const getAncestors = (element: Element): Element[] =>
    element.parentElement ? [element.parentElement, ...getAncestors(element.parentElement)] : [];
  const isOpaque = (element: Element) =>
    [element, ...getAncestors(element)].every(
      (node) => Number(getComputedStyle(node).opacity) > 0.1,
    );
  /**
   * Returns the visible part of an element, or null if the element is covered, transparent or
   * outside its container.
   */
  const getVisibleBounds = (element: Element): Bounds | null => {
    // Check only the first line. If a link wraps within a sentence, its bounding box also contains
    // other words.
    let { left, top, right, bottom } =
      element.getClientRects()[0] ?? element.getBoundingClientRect();
    for (const parent of getAncestors(element)) {
      if (getComputedStyle(parent).overflow === "visible") continue;
      const parentBounds = parent.getBoundingClientRect();
      left = Math.max(left, parentBounds.left);
      top = Math.max(top, parentBounds.top);
      right = Math.min(right, parentBounds.right);
      bottom = Math.min(bottom, parentBounds.bottom);
    }
    if (right - left < 2 || bottom - top < 2) return null;
    const topElement = page.elementFromPoint((left + right) / 2, (top + bottom) / 2);
    const isOnTop = topElement?.contains(element) || element.contains(topElement);
    return isOnTop && isOpaque(element) ? { left, top, right, bottom } : null;
  };
  /**
   * Whether one of the two texts has its own background. Such a text may cover the other one, as a
   * toast does.
   */
  const canCoverEachOther = (a: Element, b: Element) =>
    [a, b].some((text, index) =>
      [text, ...getAncestors(text)]
        .filter((ancestor) => !ancestor.contains(index === 0 ? b : a))
        .some(
          (ancestor) =>
            !/^(rgba\(.*, 0\)|transparent)$/.test(getComputedStyle(ancestor).backgroundColor),
        ),
    );

  const controls = [...page.querySelectorAll("[role], input, textarea")].flatMap((element) => {
    const role = element.getAttribute("role") ?? element.tagName.toLowerCase();
    const isControl = /^(button|tab|switch|menuitem|radio|checkbox|link|input|textarea)$/.test(
      role,
    );
    if (!isControl || element.matches("[aria-disabled=true], [aria-hidden=true] *")) return [];
    const bounds = getVisibleBounds(element);
    if (!bounds) return [];
    return {
      role,
      name:
        element.getAttribute("aria-label") ??
        element.getAttribute("placeholder") ??
        // Controls that are hidden from screen readers need no name.
        (getText(element) || (element.ariaHidden === "true" ? "touch only" : "")),
      isSelected: element.matches("[aria-selected=true], [aria-checked=true][role=radio]"),
      isOn: element.matches("[aria-checked=true]"),
      x: frameBounds.left + (bounds.left + bounds.right) / 2,
      y: frameBounds.top + (bounds.top + bounds.bottom) / 2,
    };
  });

  /**
   * Dialogs and text fields without a name. Includes invisible ones, because screen readers can
   * still focus them.
   */
  const unnamedElements = [
    ...page.querySelectorAll("[role=dialog], [role=alertdialog], input, textarea"),
  ].filter(
    (element) =>
      !element.closest("[aria-hidden=true]") &&
      !element.ariaLabel &&
      !element.getAttribute("placeholder"),
  );

  const texts = [...page.querySelectorAll("[dir=auto]")].flatMap((element) => {
    const isOutermostText =
      !element.parentElement?.closest("[dir=auto]") && element.textContent?.trim();
    const bounds = isOutermostText ? getVisibleBounds(element) : null;
    return bounds ? [{ element, ...bounds, text: getText(element) }] : [];
  });
  const missingNameProblems = [
    ...controls.flatMap(({ role, name, x, y }) =>
      name.trim() ? [] : [`The ${role} at ${x}, ${y} has no name.`],
    ),
    ...unnamedElements.map((element) => `A ${element.role ?? element.tagName} has no name.`),
  ];
  const overlapProblems = texts.flatMap((visibleText, index) => {
    // Tolerate 8 points, because a line's bounding box is slightly taller than its letters.
    const statusBarProblems =
      visibleText.top < statusBarHeight - 8
        ? [`"${visibleText.text}" overlaps the status bar.`]
        : [];
    const overlappingTexts = texts.slice(index + 1).filter((otherText) => {
      const width =
        Math.min(visibleText.right, otherText.right) - Math.max(visibleText.left, otherText.left);
      const height =
        Math.min(visibleText.bottom, otherText.bottom) - Math.max(visibleText.top, otherText.top);
      return width > 3 && height > 3 && !canCoverEachOther(visibleText.element, otherText.element);
    });
    return [
      ...statusBarProblems,
      ...overlappingTexts.map(({ text }) => `"${text}" overlaps "${visibleText.text}".`),
    ];
  });
  const nestedSvgProblems = [...page.querySelectorAll("svg svg")].map(
    () =>
      "An SVG element contains another one, which a device would render at the corner of the outer one.",
  );
  const keyboards = [...page.querySelectorAll<HTMLElement>("[data-testid^='ime:']")]
    .filter(getVisibleBounds)
    .map(({ dataset }) => dataset.testid ?? "");
  return {
    isKeyboardVisible: document.querySelector(".keyboard[data-shown=true]") !== null,
    controls,
    texts: texts.map(({ text }) => text),
    keyboards,
    problems: [...missingNameProblems, ...overlapProblems, ...nestedSvgProblems],
    hasOverlay: [...page.querySelectorAll("[data-testid=backdrop], input")].some(
      (element) =>
        !element.matches("[aria-hidden=true] *") &&
        (element.tagName !== "INPUT" || element === page.activeElement),
    ),
  };
}

/** Focuses the control at this point. Runs in the simulator's page. */
export function focusControlAt({ x, y }: Point): void {
  const frame = document.querySelector<HTMLIFrameElement>("iframe[name=main]");
  const { left = 0, top = 0 } = frame?.getBoundingClientRect() ?? {};
  const topElement = frame?.contentDocument?.elementFromPoint(x - left, y - top);
  const control = topElement?.closest<HTMLElement>(
    "[role=button], [role=tab], [role=switch], [role=menuitem], [role=radio], [role=checkbox], [role=link], input, textarea",
  );
  control?.focus();
}

/**
 * Clicks the focused control without touch events, as a screen reader does. Runs in the simulator's
 * page.
 */
export function pressFocusedControl(): void {
  const page = document.querySelector<HTMLIFrameElement>("iframe[name=main]")?.contentDocument;
  (page?.activeElement as HTMLElement | null)?.click();
}
