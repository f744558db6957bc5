import type { ComponentType } from "react";

/** Kind of notice, which defines when it appears and how it is rendered. */
export interface KeyboardNotice<Content = unknown> {
  /**
   * Returns the content to display, or null if there is none. Each new value counts as a new
   * notice, so the hook must return the same object while the content stays the same.
   */
  useContent(): Content | null;
  Component: ComponentType<{ content: Content }>;
  /**
   * Dismisses the notice. Called if it can't be rendered, for example because the server has sent
   * invalid content.
   */
  dismiss?(): void;
  /**
   * Whether the user can swipe between the pages while the notice is visible. By default, this is
   * impossible.
   */
  allowsPaging?(content: Content): boolean;
}

export const defineNotice = <Content>(notice: KeyboardNotice<Content>) => notice as KeyboardNotice;
