import type { Point } from "../PhoneInBrowser";

export interface Control extends Point {
  name: string;
  role: string;
  /** Chosen already, so that another press need not change anything. */
  isChosen: boolean;
  isOn: boolean;
}

export interface Seen {
  controls: Control[];
  texts: string[];
  /** The keyboards in the list where they are arranged. */
  keyboards: string[];
  /** What nobody should see. */
  faults: string[];
  /** By a window over the page, or by a search that has taken its title's place. */
  isCovered: boolean;
  /** Which goes first when somebody goes back. */
  hasKeyboard: boolean;
}

/** What a person sees of the main app and can press. Runs in the phone's page. */
export function readScreen(): Seen {
  interface Box {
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
      isCovered: false,
      hasKeyboard: false,
      faults: ["The app is gone."],
    };
  const clock = document.querySelector(".status-bar")?.getBoundingClientRect().height ?? 0;
  const place = frame.getBoundingClientRect();

  /** Without the marks for the direction. */
  const wordsOf = (element: Element) => element.textContent?.replace(/[\u200e\u200f]/g, "") ?? "";
  const parentsOf = (element: Element): Element[] =>
    element.parentElement ? [element.parentElement, ...parentsOf(element.parentElement)] : [];
  const isDrawn = (element: Element) =>
    [element, ...parentsOf(element)].every((each) => Number(getComputedStyle(each).opacity) > 0.1);
  /** The part that its surroundings leave of it, and that nothing covers. */
  const visible = (element: Element): Box | null => {
    // Words may begin at the end of one line and go on in the next.
    let { left, top, right, bottom } =
      element.getClientRects()[0] ?? element.getBoundingClientRect();
    for (const parent of parentsOf(element)) {
      if (getComputedStyle(parent).overflow === "visible") continue;
      const box = parent.getBoundingClientRect();
      left = Math.max(left, box.left);
      top = Math.max(top, box.top);
      right = Math.min(right, box.right);
      bottom = Math.min(bottom, box.bottom);
    }
    if (right - left < 2 || bottom - top < 2) return null;
    const touched = page.elementFromPoint((left + right) / 2, (top + bottom) / 2);
    const isOnTop = touched?.contains(element) || element.contains(touched);
    return isOnTop && isDrawn(element) ? { left, top, right, bottom } : null;
  };
  /** Whether one of them stands on a ground of its own, as a toast does. */
  const isApart = (one: Element, other: Element) =>
    [one, other].some((text, index) =>
      [text, ...parentsOf(text)]
        .filter((each) => !each.contains(index === 0 ? other : one))
        .some(
          (each) => !/^(rgba\(.*, 0\)|transparent)$/.test(getComputedStyle(each).backgroundColor),
        ),
    );

  const controls = [...page.querySelectorAll("[role], input, textarea")].flatMap((element) => {
    const role = element.getAttribute("role") ?? element.tagName.toLowerCase();
    const isControl = /^(button|tab|switch|menuitem|radio|checkbox|link|input|textarea)$/.test(
      role,
    );
    if (!isControl || element.matches("[aria-disabled=true], [aria-hidden=true] *")) return [];
    const box = visible(element);
    if (!box) return [];
    return {
      role,
      name:
        element.getAttribute("aria-label") ??
        element.getAttribute("placeholder") ??
        wordsOf(element),
      isChosen: element.matches("[aria-selected=true], [aria-checked=true][role=radio]"),
      isOn: element.matches("[aria-checked=true]"),
      x: place.left + (box.left + box.right) / 2,
      y: place.top + (box.top + box.bottom) / 2,
    };
  });

  /** Also where nothing is seen of it: a screen reader would stop there. */
  const unnamed = [
    ...page.querySelectorAll("[role=dialog], [role=alertdialog], input, textarea"),
  ].filter(
    (element) =>
      !element.closest("[aria-hidden=true]") &&
      !element.ariaLabel &&
      !element.getAttribute("placeholder"),
  );

  const texts = [...page.querySelectorAll("[dir=auto]")].flatMap((element) => {
    const isWhole = !element.parentElement?.closest("[dir=auto]") && element.textContent?.trim();
    const box = isWhole ? visible(element) : null;
    return box ? [{ element, ...box, text: wordsOf(element) }] : [];
  });
  const nameless = [
    ...controls.flatMap(({ role, name, x, y }) =>
      name.trim() ? [] : [`The ${role} at ${x}, ${y} has no name.`],
    ),
    ...unnamed.map((element) => `A ${element.role ?? element.tagName} has no name.`),
  ];
  const faults = texts.flatMap((one, index) => {
    // A line reaches a little further than its letters.
    const underClock = one.top < clock - 8 ? [`"${one.text}" lies under the clock.`] : [];
    const over = texts.slice(index + 1).filter((other) => {
      const width = Math.min(one.right, other.right) - Math.max(one.left, other.left);
      const height = Math.min(one.bottom, other.bottom) - Math.max(one.top, other.top);
      return width > 3 && height > 3 && !isApart(one.element, other.element);
    });
    return [...underClock, ...over.map(({ text }) => `"${text}" lies over "${one.text}".`)];
  });
  const displaced = [...page.querySelectorAll("svg svg")].map(
    () => "A drawing lies within another: a phone draws it at that one's corner.",
  );
  const keyboards = [...page.querySelectorAll<HTMLElement>("[data-testid^='ime:']")]
    .filter(visible)
    .map(({ dataset }) => dataset.testid ?? "");
  return {
    hasKeyboard: document.querySelector(".keyboard[data-shown=true]") !== null,
    controls,
    texts: texts.map(({ text }) => text),
    keyboards,
    faults: [...nameless, ...faults, ...displaced],
    isCovered: [...page.querySelectorAll("[data-testid=backdrop], input")].some(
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
  const touched = frame?.contentDocument?.elementFromPoint(x - left, y - top);
  const control = touched?.closest<HTMLElement>(
    "[role=button], [role=tab], [role=switch], [role=menuitem], [role=radio], [role=checkbox], [role=link], input, textarea",
  );
  control?.focus();
}

/** As a screen reader does. Runs in the phone's page. */
export function pressFocused(): void {
  const page = document.querySelector<HTMLIFrameElement>("iframe[name=main]")?.contentDocument;
  (page?.activeElement as HTMLElement | null)?.click();
}
