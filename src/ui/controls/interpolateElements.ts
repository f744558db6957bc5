import { createElement, Fragment, type ReactNode } from "react";

/**
 * Replaces the `{{name}}` placeholders of a translated sentence with elements, such as a link or an
 * icon.
 */
export function interpolateElements(
  sentence: string,
  elements: Record<string, ReactNode>,
): ReactNode {
  const parts = sentence.split(/{{(\w+)}}/);
  // Children that are passed as separate arguments need no keys.
  return createElement(
    Fragment,
    null,
    ...parts.map((part, index) => (index % 2 ? elements[part] : part)),
  );
}
