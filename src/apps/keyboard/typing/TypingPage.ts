import type { NativeTouch } from "../../../foundation/native/KeyboardServiceModule";
import type { KeyDefinition } from "../../../input-methods/InputMethod";
import { inputMethodEngineService } from "../../../keyboard-engine/composition/inputMethodEngineService";
import { triggerInputMethodHaptic } from "../../../keyboard-engine/haptics";
import { keyboardInputService } from "../../../keyboard-engine/host/keyboardInputService";
import type { InputMethodInfoStore } from "./inputMethodInfo";
import type { InputKeyCell } from "./keys/buildCells";
import { type InputKey, resolveCompositionKey } from "./keys/InputKey";
import { MultiTap } from "./keys/MultiTap";
import { type KeyEffect, settleKey, settleVariant } from "./keys/settleKey";
import { holdBackspace } from "./touches/holdBackspace";
import { holdCharacter } from "./touches/holdCharacter";
import { holdSpace } from "./touches/holdSpace";
import type { KeyHold } from "./touches/KeyHold";
import { typeInTurn } from "./typeInTurn";

/** What the keys of one page do when fingers hold them and let them go. */
export class TypingPage {
  readonly #taps = new MultiTap();

  constructor(
    readonly info: InputMethodInfoStore,
    /** There is nothing to search for or to send yet. */
    private readonly isReturnKeyDisabled: () => boolean,
  ) {}

  readonly hold = (cell: InputKeyCell, touch: NativeTouch): KeyHold => {
    const { key } = cell;
    if (!this.#isOff(key)) triggerInputMethodHaptic();
    switch (resolveCompositionKey(key).type) {
      case "character":
        return holdCharacter(this, cell, touch);
      case "space":
        return holdSpace(this, key, touch);
      case "backspace":
        return holdBackspace(this, key);
      default:
        return { lift: () => this.typeKey(key) };
    }
  };

  typeKey(key: InputKey, pressedAt = 0): void {
    if (this.#isOff(key)) {
      typeInTurn(returnWhatWasWritten);
      return;
    }
    const info = this.info.getState();
    this.#run(this.#taps.tap(info, key, pressedAt) ?? settleKey(info, key));
  }

  /** What was chosen from a menu or a flick. */
  typeVariant(variant: KeyDefinition): void {
    this.#taps.end();
    this.#run(settleVariant(this.info.getState(), variant));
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
    if (effect) typeInTurn(effect);
  }
}

/** The key may not have heard yet of what was typed a moment ago. */
async function returnWhatWasWritten(): Promise<void> {
  await keyboardInputService.reported();
  if (await keyboardInputService.hasInputText()) await inputMethodEngineService.processReturn();
}
