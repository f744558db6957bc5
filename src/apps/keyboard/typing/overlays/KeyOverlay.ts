import type { FlickSet, KeyDefinition } from "../../../../input-methods/InputMethod";
import type { InputKeyCell } from "../keys/buildCells";
import type { InputKey } from "../keys/InputKey";

export type FlickDirection = keyof FlickSet;

/** What rises from the key under the finger; at most one thing at a time. */
export type KeyOverlay = { cell: InputKeyCell } & (
  | { type: "preview"; inputKey: InputKey }
  | { type: "menu"; items: KeyDefinition[]; choice: number }
  /** A cross of all directions, over a held key. */
  | { type: "flick"; flicks: FlickSet; choice: FlickDirection }
  /** The one direction of a quick swipe. */
  | { type: "quickSwipe"; flicks: FlickSet; choice: FlickDirection }
);
