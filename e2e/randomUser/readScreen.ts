import type { Point } from "../PhoneInBrowser";

export interface VisibleControl extends Point {
  name: string;
  role: string;
  /** Chosen already, so that another press need not change anything. */
  isSelected: boolean;
  isOn: boolean;
}

export interface ScreenContent {
  controls: VisibleControl[];
  texts: string[];
  /** The keyboards in the list where they are arranged. */
  keyboards: string[];
  /** What nobody should see. */
  problems: string[];
  /** By a window over the page, or by a search that has taken its title's place. */
  hasOverlay: boolean;
  /** Which goes first when somebody goes back. */
  isKeyboardVisible: boolean;
}

/** What a person sees of the main app and can press. Runs in the phone's page. */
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
      problems: ["The app is gone."],
    };
  const statusBarHeight =
    document.querySelector(".status-bar")?.getBoundingClientRect().height ?? 0;
  const frameBounds = frame.getBoundingClientRect();

  /** Without the marks for the direction. */
  const getText = (element: Element) => element.textContent?.replace(/[\u200e\u200f]/g, "") ?? "";
  const getAncestors = (element: Element): Element[] =>
    element.parentElement ? [element.parentElement, ...getAncestors(element.parentElement)] : [];
  const isOpaque = (element: Element) =>
    [element, ...getAncestors(element)].every(
      (node) => Number(getComputedStyle(node).opacity) > 0.1,
    );
  /** The part that its surroundings leave of it, and that nothing covers. */
  const getVisibleBounds = (element: Element): Bounds | null => {
    // Words may begin at the end of one line and go on in the next.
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
  /** Whether one of them stands on a ground of its own, as a toast does. */
  const hasOwnBackground = (a: Element, b: Element) =>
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
        // Screen readers leave out the hidden ones, which need no name.
        (getText(element) || (element.ariaHidden === "true" ? "touch only" : "")),
      isSelected: element.matches("[aria-selected=true], [aria-checked=true][role=radio]"),
      isOn: element.matches("[aria-checked=true]"),
      x: frameBounds.left + (bounds.left + bounds.right) / 2,
      y: frameBounds.top + (bounds.top + bounds.bottom) / 2,
    };
  });

  /** Also where nothing is seen of it: a screen reader would stop there. */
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
    // A line reaches a little further than its letters.
    const statusBarProblems =
      visibleText.top < statusBarHeight - 8 ? [`"${visibleText.text}" lies under the clock.`] : [];
    const overlappingTexts = texts.slice(index + 1).filter((otherText) => {
      const width =
        Math.min(visibleText.right, otherText.right) - Math.max(visibleText.left, otherText.left);
      const height =
        Math.min(visibleText.bottom, otherText.bottom) - Math.max(visibleText.top, otherText.top);
      return width > 3 && height > 3 && !hasOwnBackground(visibleText.element, otherText.element);
    });
    return [
      ...statusBarProblems,
      ...overlappingTexts.map(({ text }) => `"${text}" lies over "${visibleText.text}".`),
    ];
  });
  const nestedSvgProblems = [...page.querySelectorAll("svg svg")].map(
    () => "A drawing lies within another: a phone draws it at that one's corner.",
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

/** The control that is seen there. Runs in the phone's page. */
export function focusAt({ x, y }: Point): void {
  const frame = document.querySelector<HTMLIFrameElement>("iframe[name=main]");
  const { left = 0, top = 0 } = frame?.getBoundingClientRect() ?? {};
  const topElement = frame?.contentDocument?.elementFromPoint(x - left, y - top);
  const control = topElement?.closest<HTMLElement>(
    "[role=button], [role=tab], [role=switch], [role=menuitem], [role=radio], [role=checkbox], [role=link], input, textarea",
  );
  control?.focus();
}

/** As a screen reader does. Runs in the phone's page. */
export function pressFocused(): void {
  const page = document.querySelector<HTMLIFrameElement>("iframe[name=main]")?.contentDocument;
  (page?.activeElement as HTMLElement | null)?.click();
}
