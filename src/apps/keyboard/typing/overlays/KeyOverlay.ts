import type { FlickSet, KeyDefinition } from "../../../../input-methods/InputMethod";
import type { InputKeyCell } from "../keys/buildCells";
import type { InputKey } from "../keys/InputKey";

export type FlickDirection = keyof FlickSet;

/** Overlay that is displayed for the pressed key. There is at most one at a time. */
export type KeyOverlay = { cell: InputKeyCell } & (
  | { type: "preview"; inputKey: InputKey }
  | { type: "menu"; items: KeyDefinition[]; choice: number }
  /** Cross with the characters of all flick directions, displayed after a long press. */
  | { type: "flick"; flicks: FlickSet; choice: FlickDirection }
  /** Preview of the character in the direction of a quick swipe. */
  | { type: "quickSwipe"; flicks: FlickSet; choice: FlickDirection }
);
