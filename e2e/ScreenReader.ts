import { setTimeout } from "node:timers/promises";
import type { CDPSession } from "playwright-core";
import type { PhoneInBrowser } from "./PhoneInBrowser";

interface Node {
  role: string;
  name: string;
  element: number;
}

const CONTROLS = new Set(["button", "tab", "switch", "menuitem", "link", "textbox"]);

/** Hears what the browser tells of an app, and presses without a finger. */
export class ScreenReader {
  private constructor(
    private readonly devtools: CDPSession,
    private readonly frameId: string,
  ) {}

  static async of(phone: PhoneInBrowser, app: "keyboard" | "main"): Promise<ScreenReader> {
    const devtools = await phone.page.context().newCDPSession(phone.page);
    const { frameTree } = await devtools.send("Page.getFrameTree");
    const frame = frameTree.childFrames?.find((each) => each.frame.name === app)?.frame;
    if (!frame) throw new Error(`There is no ${app}.`);
    return new ScreenReader(devtools, frame.id);
  }

  async controls(): Promise<Node[]> {
    const { frameId } = this;
    const { nodes } = await this.devtools.send("Accessibility.getFullAXTree", { frameId });
    return nodes.flatMap(({ ignored, role, name, backendDOMNodeId }) =>
      !ignored && CONTROLS.has(role?.value) && backendDOMNodeId
        ? { role: role?.value, name: name?.value ?? "", element: backendDOMNodeId }
        : [],
    );
  }

  /** Once a control of that name is there. */
  press(name: string): Promise<void> {
    return this.#call(name, "function () { this.click(); }");
  }

  /** For what a control offers beside the press. */
  askForMore(name: string): Promise<void> {
    const menuKey = 'new PointerEvent("contextmenu", { bubbles: true })';
    return this.#call(name, `function () { this.dispatchEvent(${menuKey}); }`);
  }

  async #call(name: string, functionDeclaration: string): Promise<void> {
    for (;;) {
      const node = (await this.controls()).find((each) => each.name === name);
      if (!node) {
        await setTimeout(50);
        continue;
      }
      const { object } = await this.devtools.send("DOM.resolveNode", {
        backendNodeId: node.element,
      });
      await this.devtools.send("Runtime.callFunctionOn", {
        objectId: object.objectId,
        functionDeclaration,
      });
      return;
    }
  }
}
