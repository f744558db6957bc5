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
import { type KeyEffect, resolveKey, resolveVariant } from "./keys/resolveKey";
import { createBackspacePress } from "./touches/createBackspacePress";
import { createCharacterPress } from "./touches/createCharacterPress";
import { createSpacePress } from "./touches/createSpacePress";
import type { KeyPress } from "./touches/KeyPress";

/** What the keys of one page do when fingers hold them and let them go. */
export class TypingPage {
  readonly #taps = new MultiTap();

  constructor(
    readonly info: InputMethodInfoStore,
    /** There is nothing to search for or to send yet. */
    private readonly isReturnKeyDisabled: () => boolean,
  ) {}

  readonly pressKey = (cell: InputKeyCell, touch: NativeTouch): KeyPress => {
    const { key } = cell;
    if (!this.#isOff(key)) triggerInputMethodHaptic();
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
    if (this.#isOff(key)) {
      enqueueTyping(returnWhatWasWritten);
      return;
    }
    const info = this.info.getState();
    this.#run(this.#taps.tap(info, key, pressedAt) ?? resolveKey(info, key));
  }

  /** What was chosen from a menu or a flick. */
  typeVariant(variant: KeyDefinition): void {
    this.#taps.end();
    this.#run(resolveVariant(this.info.getState(), variant));
  }

  /** What was chosen without a touch, from the key's accessibility actions. */
  readonly typeVariantAction = (variant: KeyDefinition): void => {
    triggerInputMethodHaptic();
    this.typeVariant(variant);
  };

  #isOff({ type }: InputKey): boolean {
    return type === "return" && this.isReturnKeyDisabled();
  }

  #run(effect: KeyEffect | null): void {
    if (effect) enqueueTyping(effect);
  }
}

/** The key may not have heard yet of what was typed a moment ago. */
async function returnWhatWasWritten(): Promise<void> {
  await keyboardInputService.waitForHost();
  if (await keyboardInputService.hasInputText()) await inputMethodEngineService.processReturn();
}
