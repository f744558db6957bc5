import { setTimeout } from "node:timers/promises";
import type { CDPSession } from "playwright-core";
import type { PhoneInBrowser } from "./PhoneInBrowser";

interface Control {
  role: string;
  name: string;
  /** Stays the same as long as the element does. */
  id: number;
  /** Of the element, for the browser's debugger. */
  objectId: string;
}

/** Pressables with another role can be focused as well. */
const CONTROLS = new Set(["button", "tab", "switch", "menuitem", "radio", "link", "textbox"]);
const NO_CONTROLS = new Set(["RootWebArea", "generic", "none"]);

/** How long a control may take to come, and to be reachable. */
const TIMEOUT_MS = 30_000;

/**
 * Uses an app as somebody who has TalkBack on. Names and roles are the browser's, order and
 * reach are those that Android and React Native give to a screen reader.
 */
export class ScreenReader {
  #focused: Control | undefined;

  private constructor(
    private readonly phone: PhoneInBrowser,
    private readonly devtools: CDPSession,
    private readonly frameId: string,
  ) {}

  static async of(phone: PhoneInBrowser, app: "keyboard" | "main"): Promise<ScreenReader> {
    await phone.page.evaluate(() => window.phone.set({ accessibility: { screenReader: true } }));
    const devtools = await phone.page.context().newCDPSession(phone.page);
    const { frameTree } = await devtools.send("Page.getFrameTree");
    const frame = frameTree.childFrames?.find((each) => each.frame.name === app)?.frame;
    if (!frame) throw new Error(`There is no ${app}.`);
    return new ScreenReader(phone, devtools, frame.id);
  }

  /** In the order in which swipes to the right reach them. */
  async controls(): Promise<Control[]> {
    const { devtools, frameId } = this;
    const { nodes } = await devtools.send("Accessibility.getFullAXTree", { frameId });
    const found = nodes.filter(({ ignored, role, properties }) => {
      const isFocusable = properties?.some(
        ({ name, value }) => name === "focusable" && value.value,
      );
      return (
        !ignored && (CONTROLS.has(role?.value) || (isFocusable && !NO_CONTROLS.has(role?.value)))
      );
    });
    const controls = await Promise.all(
      found.map(async ({ role, name, backendDOMNodeId: backendNodeId }) => {
        // It may have gone since.
        const { object } = await devtools
          .send("DOM.resolveNode", { backendNodeId })
          .catch(() => ({ object: undefined }));
        const objectId = object?.objectId;
        const id = backendNodeId ?? 0;
        return objectId ? [{ role: role?.value, name: name?.value ?? "", id, objectId }] : [];
      }),
    ).then((each) => each.flat());
    const [first] = controls;
    if (!first) return [];
    const elements = controls.map(({ objectId }) => ({ objectId }));
    const places = await this.#call<number[]>(first, sortAsTalkBack, elements);
    const texts = await this.#call<string[]>(first, readTexts, elements);
    return places.map((place) => {
      const control = controls[place] as Control;
      return { ...control, name: control.name || (texts[place] ?? "") };
    });
  }

  /** Finds the control with a finger on the screen, then taps twice. */
  async press(name: string): Promise<void> {
    this.#focused = await this.#reach(name);
    await this.#call(this.#focused, pressElement);
  }

  /** Taps twice anywhere: that presses what has the focus, as long as it is there. */
  async pressAgain(): Promise<void> {
    const controls = await this.controls();
    const focused = controls.find(({ id }) => id === this.#focused?.id);
    if (focused) await this.#call(focused, pressElement);
  }

  /** Takes one of the actions that the control offers beside the press. */
  async choose(name: string, action: string): Promise<void> {
    const control = await this.#reach(name);
    const isOffered = await this.#call(
      control,
      function (action) {
        const { actions = "[]" } = (this as HTMLElement).dataset;
        if (!JSON.parse(actions).includes(action)) return false;
        const event = new CustomEvent("contextmenu", { bubbles: true, detail: action });
        return this.dispatchEvent(event) || true;
      },
      [{ value: action }],
    );
    if (!isOffered) throw new Error(`"${name}" does not offer "${action}".`);
  }

  /** What the apps have had it say. */
  async announcements(): Promise<string[]> {
    const log = await this.phone.page.evaluate(() => window.phone.log());
    return log.flatMap(({ name, detail }) =>
      name === "SystemModule.announce" ? (detail as [string]) : [],
    );
  }

  async #reach(name: string): Promise<Control> {
    const end = performance.now() + TIMEOUT_MS;
    for (let problem = "is not there"; ; await setTimeout(50)) {
      const control = (await this.controls()).find((each) => each.name === name);
      if (control) {
        if (await this.#call<boolean>(control, isFoundByTouch)) return control;
        problem = "is not found by a finger that explores the screen";
      }
      if (performance.now() > end) throw new Error(`"${name}" ${problem}.`);
    }
  }

  async #call<Result>(
    { objectId }: Control,
    run: (this: Element, ...args: never[]) => unknown,
    args: ({ objectId: string } | { value: unknown })[] = [],
  ): Promise<Result> {
    const { result, exceptionDetails } = await this.devtools.send("Runtime.callFunctionOn", {
      objectId,
      functionDeclaration: `function (...args) { return (${run}).apply(this, args); }`,
      arguments: args,
      returnByValue: true,
    });
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description);
    return result.value;
  }
}

/** Of a control without a name, Android says what stands in it. */
function readTexts(...elements: Element[]): string[] {
  return elements.map(({ textContent }) => textContent ?? "");
}

function pressElement(this: Element): void {
  (this as HTMLElement).click();
}

/**
 * The places of the elements in the order of TalkBack. It goes through each view's children by
 * where they lie: those above first, and those side by side from the left. A view without a
 * control of its own is as large as the controls in it.
 */
function sortAsTalkBack(...elements: Element[]): number[] {
  const getBounds = (view: Element) => {
    const inside = elements.includes(view)
      ? [view]
      : elements.filter((each) => view.contains(each));
    const boxes = inside.map((each) => each.getBoundingClientRect());
    return {
      left: Math.min(...boxes.map(({ left }) => left)),
      top: Math.min(...boxes.map(({ top }) => top)),
      right: Math.max(...boxes.map(({ right }) => right)),
      bottom: Math.max(...boxes.map(({ bottom }) => bottom)),
    };
  };
  const compare = (one: Element, other: Element) => {
    if (one.contains(other)) return -1;
    if (other.contains(one)) return 1;
    let [first, second] = [one, other];
    while (!first.parentElement?.contains(other)) first = first.parentElement as Element;
    while (!second.parentElement?.contains(one)) second = second.parentElement as Element;
    const [a, b] = [getBounds(first), getBounds(second)];
    if (a.bottom <= b.top) return -1;
    if (a.top >= b.bottom) return 1;
    return a.left - b.left || a.top - b.top || b.bottom - a.bottom || b.right - a.right;
  };
  return (
    elements
      // Android leaves out what is transparent.
      .flatMap((element, place) =>
        element.checkVisibility({ opacityProperty: true }) ? place : [],
      )
      .sort((one, other) => compare(elements[one] as Element, elements[other] as Element))
  );
}

/**
 * TalkBack finds what lies under a finger by hover events. React Native keeps those from a
 * view with the pointer events "none" or "box-only", and from its children.
 */
function isFoundByTouch(this: Element): boolean {
  const rules = [...document.styleSheets].flatMap((sheet) => [...sheet.cssRules]);
  // Both are written as a rule for the children.
  const withoutHover = rules.flatMap((rule) =>
    rule instanceof CSSStyleRule && rule.style.pointerEvents === "none"
      ? (/^(.*) > \*$/.exec(rule.selectorText)?.[1] ?? [])
      : [],
  );
  if (withoutHover.length > 0 && this.closest(withoutHover.join())) return false;
  const { left, top, width, height } = this.getBoundingClientRect();
  return this.contains(document.elementFromPoint(left + width / 2, top + height / 2));
}
