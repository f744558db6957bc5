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
  // Pass the children as separate arguments, because they would need React keys in an array.
  return createElement(
    Fragment,
    null,
    ...parts.map((part, index) => (index % 2 ? elements[part] : part)),
  );
}
