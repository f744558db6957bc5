import { keyboardInputService } from "../../../../keyboard-engine/host/keyboardInputService";
import type { InputMethodInfo } from "../inputMethodInfo";
import { getInputMethodKeyValue, type InputKey } from "./InputKey";
import { buildTapSequence, replaceTyped } from "./lastCharacter";
import { type KeyEffect, writerFor } from "./resolveKey";

/** From the end of one tap to the beginning of the next. */
const CONSECUTIVE_TAP_WINDOW_MS = 500;

interface Tap {
  value: string;
  viewMode: string;
  /** In what the key walks through. */
  index: number;
  at: number;
  /** Of the text, before this tap's own. */
  edits: number;
}

/** Quick taps on one key walk through its flick set. */
export class MultiTap {
  #last: Tap | null = null;

  /** Turns the character that the tap before has typed into the next one. */
  tap(info: InputMethodInfo, key: InputKey, pressedAt: number): KeyEffect | undefined {
    const last = this.#last;
    this.#last = null;
    const { viewMode, shiftState, method } = info;
    const view = info.getView();
    if (!method.behaviors.enableConsecutiveTap || !("flickPress" in view)) return;
    const value = getInputMethodKeyValue(key, shiftState);
    const flicks = key.type === "character" ? view.flickPress?.[value] : undefined;
    const sequence = flicks ? buildTapSequence(flicks) : [];
    if (sequence.length === 0) return;
    const { editCount } = keyboardInputService;
    const isNext =
      last?.value === value &&
      last.viewMode === viewMode &&
      // Else something other than that tap stands before the caret now.
      editCount === last.edits + 1 &&
      pressedAt - last.at <= CONSECUTIVE_TAP_WINDOW_MS;
    const index = isNext ? (last.index + 1) % sequence.length : 0;
    const character = sequence[index] as string;
    this.#last = { value, viewMode, index, at: performance.now(), edits: editCount };
    const typed = isNext && sequence[last.index];
    return typed ? () => replaceTyped(typed, character, writerFor(viewMode)) : undefined;
  }

  end(): void {
    this.#last = null;
  }
}
