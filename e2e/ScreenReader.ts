import { setTimeout } from "node:timers/promises";
import type { CDPSession } from "playwright-core";
import type { PhoneInBrowser } from "./PhoneInBrowser";

interface AccessibleControl {
  role: string;
  name: string;
  /** Stays the same as long as the element does. */
  id: number;
  /** Of the element, for the browser's debugger. */
  objectId: string;
}

/** Pressables with another role can be focused as well. */
const CONTROL_ROLES = new Set(["button", "tab", "switch", "menuitem", "radio", "link", "textbox"]);
const NON_CONTROL_ROLES = new Set(["RootWebArea", "generic", "none"]);

/** How long a control may take to come, and to be reachable. */
const CONTROL_TIMEOUT_MS = 30_000;

/**
 * Uses an app as somebody who has TalkBack on. Names and roles are the browser's, order and
 * reach are those that Android and React Native give to a screen reader.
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
    if (!frame) throw new Error(`There is no ${app}.`);
    return new ScreenReader(phone, devtools, frame.id);
  }

  /** In the order in which swipes to the right reach them. */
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
        // It may have gone since.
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

  /** Finds the control with a finger on the screen, then taps twice. */
  async press(name: string): Promise<void> {
    this.#focusedControl = await this.#findReachableControl(name);
    await this.#callOnElement(this.#focusedControl, clickElement);
  }

  /** Taps twice anywhere: that presses what has the focus, as long as it is there. */
  async pressFocusedControl(): Promise<void> {
    const controls = await this.getControls();
    const control = controls.find(({ id }) => id === this.#focusedControl?.id);
    if (control) await this.#callOnElement(control, clickElement);
  }

  /** Takes one of the actions that the control offers beside the press. */
  async performAction(name: string, action: string): Promise<void> {
    const control = await this.#findReachableControl(name);
    const isActionAvailable = await this.#callOnElement(
      control,
      function (action) {
        const { actions = "[]" } = (this as HTMLElement).dataset;
        if (!JSON.parse(actions).includes(action)) return false;
        const event = new CustomEvent("contextmenu", { bubbles: true, detail: action });
        return this.dispatchEvent(event) || true;
      },
      [{ value: action }],
    );
    if (!isActionAvailable) throw new Error(`"${name}" does not offer "${action}".`);
  }

  /** What the apps have had it say. */
  async getAnnouncements(): Promise<string[]> {
    const log = await this.phone.page.evaluate(() => window.phone.log());
    return log.flatMap(({ name, detail }) =>
      name === "SystemModule.announce" ? (detail as [string]) : [],
    );
  }

  async #findReachableControl(name: string): Promise<AccessibleControl> {
    const deadline = performance.now() + CONTROL_TIMEOUT_MS;
    for (let problem = "is not there"; ; await setTimeout(50)) {
      const control = (await this.getControls()).find((candidate) => candidate.name === name);
      if (control) {
        if (await this.#callOnElement<boolean>(control, isReachableByTouch)) return control;
        problem = "is not found by a finger that explores the screen";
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

/** Of a control without a name, Android says what stands in it. */
function getTextContents(...elements: Element[]): string[] {
  return elements.map(({ textContent }) => textContent ?? "");
}

function clickElement(this: Element): void {
  (this as HTMLElement).click();
}

/**
 * The places of the elements in the order of TalkBack. It goes through each view's children by
 * where they lie: those above first, and those side by side from the left. A view without a
 * control of its own is as large as the controls in it.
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
      // Android leaves out what is transparent.
      .flatMap((element, index) =>
        element.checkVisibility({ opacityProperty: true }) ? index : [],
      )
      .sort((a, b) => comparePositions(elements[a] as Element, elements[b] as Element))
  );
}

/**
 * TalkBack finds what lies under a finger by hover events. React Native keeps those from a
 * view with the pointer events "none" or "box-only", and from its children.
 */
function isReachableByTouch(this: Element): boolean {
  const rules = [...document.styleSheets].flatMap((sheet) => [...sheet.cssRules]);
  // Both are written as a rule for the children.
  const untouchableSelectors = rules.flatMap((rule) =>
    rule instanceof CSSStyleRule && rule.style.pointerEvents === "none"
      ? (/^(.*) > \*$/.exec(rule.selectorText)?.[1] ?? [])
      : [],
  );
  if (untouchableSelectors.length > 0 && this.closest(untouchableSelectors.join())) return false;
  const { left, top, width, height } = this.getBoundingClientRect();
  return this.contains(document.elementFromPoint(left + width / 2, top + height / 2));
}
