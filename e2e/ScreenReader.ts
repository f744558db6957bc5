import { setTimeout } from "node:timers/promises";
import type { CDPSession } from "playwright-core";
import type { PhoneInBrowser } from "./PhoneInBrowser";

interface AccessibleControl {
  role: string;
  name: string;
  /** DOM node ID. It stays the same for the lifetime of the element. */
  id: number;
  /** ID for calling functions on the element through the DevTools protocol. */
  objectId: string;
}

/**
 * Elements with these roles always count as controls. Elements with other roles count only if they
 * are focusable.
 */
const CONTROL_ROLES = new Set(["button", "tab", "switch", "menuitem", "radio", "link", "textbox"]);
const NON_CONTROL_ROLES = new Set(["RootWebArea", "generic", "none"]);

/** How long to wait until a control exists and can be reached by touch. */
const CONTROL_TIMEOUT_MS = 30_000;

/**
 * Simulates TalkBack, Android's screen reader. The names and roles of the controls come from the
 * browser's accessibility tree. Their order, and whether they can be reached by touch, follow the
 * rules of Android and React Native.
 */
export class ScreenReader {
  #focusedControl: AccessibleControl | undefined;

  private constructor(
    private readonly phone: PhoneInBrowser,
    private readonly devtools: CDPSession,
    private readonly frameId: string,
  ) {}

  static async attachTo(phone: PhoneInBrowser, app: "keyboard" | "main"): Promise<ScreenReader> {
    await phone.page.evaluate(() => window.phone.set({ accessibility: { screenReader: true } }));
    const devtools = await phone.page.context().newCDPSession(phone.page);
    const { frameTree } = await devtools.send("Page.getFrameTree");
    const frame = frameTree.childFrames?.find((child) => child.frame.name === app)?.frame;
    if (!frame) throw new Error(`The simulator has no frame for the app "${app}".`);
    return new ScreenReader(phone, devtools, frame.id);
  }

  /** Returns the controls in the order in which TalkBack users reach them by swiping right. */
  async getControls(): Promise<AccessibleControl[]> {
    const { devtools, frameId } = this;
    const { nodes } = await devtools.send("Accessibility.getFullAXTree", { frameId });
    const controlNodes = nodes.filter(({ ignored, role, properties }) => {
      const isFocusable = properties?.some(
        ({ name, value }) => name === "focusable" && value.value,
      );
      return (
        !ignored &&
        (CONTROL_ROLES.has(role?.value) || (isFocusable && !NON_CONTROL_ROLES.has(role?.value)))
      );
    });
    const controls = await Promise.all(
      controlNodes.map(async ({ role, name, backendDOMNodeId: backendNodeId }) => {
        // The element may have been removed in the meantime.
        const { object } = await devtools
          .send("DOM.resolveNode", { backendNodeId })
          .catch(() => ({ object: undefined }));
        const objectId = object?.objectId;
        const id = backendNodeId ?? 0;
        return objectId ? [{ role: role?.value, name: name?.value ?? "", id, objectId }] : [];
      }),
    ).then((results) => results.flat());
    const [firstControl] = controls;
    if (!firstControl) return [];
    const elements = controls.map(({ objectId }) => ({ objectId }));
    const sortedIndexes = await this.#callOnElement<number[]>(
      firstControl,
      getTalkBackOrder,
      elements,
    );
    const texts = await this.#callOnElement<string[]>(firstControl, getTextContents, elements);
    return sortedIndexes.map((index) => {
      const control = controls[index] as AccessibleControl;
      return { ...control, name: control.name || (texts[index] ?? "") };
    });
  }

  /** Presses a control as a TalkBack user does: focuses it by touch, then double-taps. */
  async press(name: string): Promise<void> {
    this.#focusedControl = await this.#findReachableControl(name);
    await this.#callOnElement(this.#focusedControl, clickElement);
  }

  /** Double-taps without moving the focus. This presses the focused control if it still exists. */
  async pressFocusedControl(): Promise<void> {
    const controls = await this.getControls();
    const control = controls.find(({ id }) => id === this.#focusedControl?.id);
    if (control) await this.#callOnElement(control, clickElement);
  }

  /** Performs an accessibility action, for example "expand", on a control with this name. */
  async performAction(name: string, action: string): Promise<void> {
    const deadline = performance.now() + CONTROL_TIMEOUT_MS;
    // The apps add the actions shortly after the screen reader has been turned on.
    while (!(await this.#tryAction(name, action))) {
      if (performance.now() > deadline)
        throw new Error(`No reachable control "${name}" has the accessibility action "${action}".`);
      await setTimeout(50);
    }
  }

  /** Returns false if no reachable control with this name has this action. */
  async #tryAction(name: string, action: string): Promise<boolean> {
    // Check all controls with this name, because a candidate may have the same name as a key.
    for (const control of await this.getControls()) {
      if (control.name !== name || !(await this.#callOnElement(control, isReachableByTouch)))
        continue;
      if (await this.#callOnElement(control, startAction, [{ value: action }])) return true;
    }
    return false;
  }

  /** Returns the announcements that the apps have requested from the screen reader. */
  async getAnnouncements(): Promise<string[]> {
    const log = await this.phone.page.evaluate(() => window.phone.log());
    return log.flatMap(({ name, detail }) =>
      name === "SystemModule.announce" ? (detail as [string]) : [],
    );
  }

  async #findReachableControl(name: string): Promise<AccessibleControl> {
    const deadline = performance.now() + CONTROL_TIMEOUT_MS;
    for (let problem = "does not exist"; ; await setTimeout(50)) {
      const control = (await this.getControls()).find((candidate) => candidate.name === name);
      if (control) {
        if (await this.#callOnElement<boolean>(control, isReachableByTouch)) return control;
        problem = "cannot be found by touch";
      }
      if (performance.now() > deadline) throw new Error(`"${name}" ${problem}.`);
    }
  }

  async #callOnElement<Result>(
    { objectId }: AccessibleControl,
    pageFunction: (this: Element, ...args: never[]) => unknown,
    args: ({ objectId: string } | { value: unknown })[] = [],
  ): Promise<Result> {
    const { result, exceptionDetails } = await this.devtools.send("Runtime.callFunctionOn", {
      objectId,
      functionDeclaration: `function (...args) { return (${pageFunction}).apply(this, args); }`,
      arguments: args,
      returnByValue: true,
    });
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description);
    return result.value;
  }
}

/** Returns each element's text. TalkBack reads it aloud if a control has no accessibility label. */
function getTextContents(...elements: Element[]): string[] {
  return elements.map(({ textContent }) => textContent ?? "");
}

function clickElement(this: Element): void {
  (this as HTMLElement).click();
}

/** Returns false if the element doesn't have this accessibility action. */
function startAction(this: Element, action: string): boolean {
  const { actions = "[]" } = (this as HTMLElement).dataset;
  if (!JSON.parse(actions).includes(action)) return false;
  this.dispatchEvent(new CustomEvent("contextmenu", { bubbles: true, detail: action }));
  return true;
}

/**
 * Returns the indexes of the visible elements in TalkBack's order. Siblings are sorted from top to
 * bottom, or from left to right if they are side by side. A container counts as only as large as
 * the controls in it.
 */
function getTalkBackOrder(...elements: Element[]): number[] {
  const getBounds = (view: Element) => {
    const containedElements = elements.includes(view)
      ? [view]
      : elements.filter((element) => view.contains(element));
    const boxes = containedElements.map((element) => element.getBoundingClientRect());
    return {
      left: Math.min(...boxes.map(({ left }) => left)),
      top: Math.min(...boxes.map(({ top }) => top)),
      right: Math.max(...boxes.map(({ right }) => right)),
      bottom: Math.max(...boxes.map(({ bottom }) => bottom)),
    };
  };
  const comparePositions = (a: Element, b: Element) => {
    if (a.contains(b)) return -1;
    if (b.contains(a)) return 1;
    let [firstBranch, secondBranch] = [a, b];
    while (!firstBranch.parentElement?.contains(b))
      firstBranch = firstBranch.parentElement as Element;
    while (!secondBranch.parentElement?.contains(a))
      secondBranch = secondBranch.parentElement as Element;
    const [firstBounds, secondBounds] = [getBounds(firstBranch), getBounds(secondBranch)];
    if (firstBounds.bottom <= secondBounds.top) return -1;
    if (firstBounds.top >= secondBounds.bottom) return 1;
    return (
      firstBounds.left - secondBounds.left ||
      firstBounds.top - secondBounds.top ||
      secondBounds.bottom - firstBounds.bottom ||
      secondBounds.right - firstBounds.right
    );
  };
  return (
    elements
      // TalkBack skips transparent elements.
      .flatMap((element, index) =>
        element.checkVisibility({ opacityProperty: true }) ? index : [],
      )
      .sort((a, b) => comparePositions(elements[a] as Element, elements[b] as Element))
  );
}

/**
 * Whether TalkBack users can find the element by touch. TalkBack relies on hover events, which
 * React Native doesn't deliver to a view with `pointerEvents` "none" or "box-only", or to its
 * children.
 */
function isReachableByTouch(this: Element): boolean {
  const rules = [...document.styleSheets].flatMap((sheet) => [...sheet.cssRules]);
  // For both values, the style sheet contains a rule such as `.view > * { pointer-events: none }`.
  const untouchableSelectors = rules.flatMap((rule) =>
    rule instanceof CSSStyleRule && rule.style.pointerEvents === "none"
      ? (/^(.*) > \*$/.exec(rule.selectorText)?.[1] ?? [])
      : [],
  );
  if (untouchableSelectors.length > 0 && this.closest(untouchableSelectors.join())) return false;
  const { left, top, width, height } = this.getBoundingClientRect();
  return this.contains(document.elementFromPoint(left + width / 2, top + height / 2));
}
