import type { ComponentType } from "react";

/** One kind of notice: when it is due, and how it looks. */
export interface KeyboardNotice<Content = unknown> {
  /** What it tells now, null for nothing. Something else to tell is another notice. */
  useContent(): Content | null;
  Component: ComponentType<{ content: Content }>;
  /** Takes it away when it cannot be drawn: what it tells may come from the server. */
  dismiss?(): void;
  /** The pages still turn beneath it. */
  allowsPaging?(content: Content): boolean;
}

export const defineNotice = <Content>(notice: KeyboardNotice<Content>) => notice as KeyboardNotice;
