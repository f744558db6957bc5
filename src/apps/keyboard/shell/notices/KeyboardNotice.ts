import type { ComponentType } from "react";

/** Type of notice. It defines when the notice appears and how it is rendered. */
export interface KeyboardNotice<Content = unknown> {
  /**
   * Returns the content to display, or null if there is none. Each new value counts as a new
   * notice, so the hook must return the same object while the content stays the same.
   */
  useContent(): Content | null;
  Component: ComponentType<{ content: Content }>;
  /**
   * Called to dismiss the notice if it can't be rendered, for example because the server has sent
   * invalid content.
   */
  dismiss?(): void;
  /** Whether the user can swipe between pages while the notice is visible. Defaults to false. */
  allowsPaging?(content: Content): boolean;
}

export const defineNotice = <Content>(notice: KeyboardNotice<Content>) => notice as KeyboardNotice;
