import type { NativeTouch } from "../../../foundation/native/KeyboardServiceModule";
import type { KeyDefinition } from "../../../input-methods/InputMethod";
import { inputMethodEngineService } from "../../../keyboard-engine/composition/inputMethodEngineService";
import { triggerInputMethodHaptic } from "../../../keyboard-engine/haptics";
import { keyboardInputService } from "../../../keyboard-engine/host/keyboardInputService";
import { enqueueTyping } from "./enqueueTyping";
import type { InputMethodInfoStore } from "./inputMethodInfo";
import type { InputKeyCell } from "./keys/buildCells";
import { type InputKey, resolveCompositionKey } from "./keys/InputKey";
import { MultiTap } from "./keys/MultiTap";
import { type KeyAction, resolveKey, resolveVariant } from "./keys/resolveKey";
import { createBackspacePress } from "./touches/createBackspacePress";
import { createCharacterPress } from "./touches/createCharacterPress";
import { createSpacePress } from "./touches/createSpacePress";
import type { KeyPress } from "./touches/KeyPress";

/** What the keys of one page do when fingers hold them and let them go. */
export class KeyPressHandler {
  readonly #multiTap = new MultiTap();

  constructor(
    readonly infoStore: InputMethodInfoStore,
    /** There is nothing to search for or to send yet. */
    private readonly isReturnKeyDisabled: () => boolean,
  ) {}

  readonly pressKey = (cell: InputKeyCell, touch: NativeTouch): KeyPress => {
    const { key } = cell;
    if (!this.#isKeyDisabled(key)) triggerInputMethodHaptic();
    switch (resolveCompositionKey(key).type) {
      case "character":
        return createCharacterPress(this, cell, touch);
      case "space":
        return createSpacePress(this, key, touch);
      case "backspace":
        return createBackspacePress(this, key);
      default:
        return { release: () => this.typeKey(key) };
    }
  };

  typeKey(key: InputKey, pressedAt = 0): void {
    if (this.#isKeyDisabled(key)) {
      enqueueTyping(processReturnIfFieldHasText);
      return;
    }
    const infoState = this.infoStore.getState();
    this.#enqueueAction(
      this.#multiTap.handleTap(infoState, key, pressedAt) ?? resolveKey(infoState, key),
    );
  }

  /** What was chosen from a menu or a flick. */
  typeVariant(variant: KeyDefinition): void {
    this.#multiTap.reset();
    this.#enqueueAction(resolveVariant(this.infoStore.getState(), variant));
  }

  /** What was chosen without a touch, from the key's accessibility actions. */
  readonly typeVariantWithHaptic = (variant: KeyDefinition): void => {
    triggerInputMethodHaptic();
    this.typeVariant(variant);
  };

  #isKeyDisabled({ type }: InputKey): boolean {
    return type === "return" && this.isReturnKeyDisabled();
  }

  #enqueueAction(action: KeyAction | null): void {
    if (action) enqueueTyping(action);
  }
}

/** The key may not have heard yet of what was typed a moment ago. */
async function processReturnIfFieldHasText(): Promise<void> {
  await keyboardInputService.waitForHost();
  if (await keyboardInputService.hasInputText()) await inputMethodEngineService.processReturn();
}
