import type { FlickSet, KeyDefinition } from "../../../../input-methods/InputMethod";
import type { InputKeyCell } from "../keys/buildKeyCells";
import type { InputKey } from "../keys/InputKey";

export type FlickDirection = keyof FlickSet;

/** Popup for the pressed key. At most one is visible at a time. */
export type KeyOverlay = { cell: InputKeyCell } & (
  | { type: "preview"; inputKey: InputKey }
  | { type: "menu"; items: KeyDefinition[]; choice: number }
  /**
   * Cross-shaped popup with the characters of all flick directions. It opens after a long press.
   */
  | { type: "flick"; flicks: FlickSet; choice: FlickDirection }
  /** Preview of the character that a quick swipe in the current direction types. */
  | { type: "quickSwipe"; flicks: FlickSet; choice: FlickDirection }
);
