import { createElement, Fragment, type ReactNode } from "react";

/** A translated sentence, with pieces such as a link or a picture where its language wants them. */
export function interpolateElements(
  sentence: string,
  elements: Record<string, ReactNode>,
): ReactNode {
  const parts = sentence.split(/{{(\w+)}}/);
  // As children of their own: two pieces may hold the same words, and need no keys.
  return createElement(
    Fragment,
    null,
    ...parts.map((part, index) => (index % 2 ? elements[part] : part)),
  );
}
