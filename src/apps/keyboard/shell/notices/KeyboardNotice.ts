import type { ComponentType } from "react";

/** One kind of notice: when it is due, and how it looks. */
export interface KeyboardNotice<Told = unknown> {
  /** What it tells now, null for nothing. Something else to tell is another notice. */
  useDue(): Told | null;
  View: ComponentType<{ told: Told }>;
  /** Takes it away when it cannot be drawn: what it tells may come from the server. */
  drop?(): void;
  /** The pages still turn beneath it. */
  leavesPagesFree?(told: Told): boolean;
}

export const defineNotice = <Told>(notice: KeyboardNotice<Told>) => notice as KeyboardNotice;
