import type { NativeTouch } from "../../../foundation/native/KeyboardServiceModule";
import type { KeyDefinition } from "../../../input-methods/InputMethod";
import { inputMethodEngineService } from "../../../keyboard-engine/composition/inputMethodEngineService";
import { triggerInputMethodHaptic } from "../../../keyboard-engine/haptics";
import { keyboardInputService } from "../../../keyboard-engine/host/keyboardInputService";
import { enqueueTyping } from "./enqueueTyping";
import type { InputMethodInfoStore } from "./inputMethodInfo";
import type { InputKeyCell } from "./keys/buildKeyCells";
import { type InputKey, resolveCompositionKey } from "./keys/InputKey";
import { MultiTap } from "./keys/MultiTap";
import { type KeyAction, resolveKey, resolveVariant } from "./keys/resolveKey";
import { createBackspacePress } from "./touches/createBackspacePress";
import { createCharacterPress } from "./touches/createCharacterPress";
import { createSpacePress } from "./touches/createSpacePress";
import type { KeyPress } from "./touches/KeyPress";

/** Handles the key presses on one typing page. */
export class KeyPressHandler {
  readonly #multiTap = new MultiTap();

  constructor(
    readonly infoStore: InputMethodInfoStore,
    /** Returns true if the field is empty and the return key's action is go, search or send. */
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

  /** Types a character that the user has selected in a long-press menu or with a flick. */
  typeVariant(variant: KeyDefinition): void {
    this.#multiTap.forgetLastTap();
    this.#enqueueAction(resolveVariant(this.infoStore.getState(), variant));
  }

  /** Types a character that the user has selected with an accessibility action of the key. */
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

/**
 * Handles a tap on the return key while it is disabled. The host app reports changes late, so the
 * key may still be disabled after the user has typed something.
 */
async function processReturnIfFieldHasText(): Promise<void> {
  await keyboardInputService.waitForHostReports();
  if (await keyboardInputService.hasInputText()) await inputMethodEngineService.processReturn();
}
