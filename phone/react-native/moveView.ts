import { StyleSheet } from "react-native-web";
import { createTransformValue } from "react-native-web/dist/exports/StyleSheet/preprocess";

interface Style {
  opacity?: number;
  transform?: unknown[];
}

/** The library's record of a view whose properties are animated. */
interface AnimatedProps {
  __getValue(): { style?: unknown };
  __getAnimatedValue(): { style?: Style };
}

const movedViews = new WeakSet<object>();
const lastValues = new WeakMap<object, string>();

/**
 * Moves, sizes and fades a view without asking React, as a phone's own
 * animations do. False when React has to draw it anew.
 */
function moveView(view: object, props: AnimatedProps): boolean {
  const values = props.__getAnimatedValue();
  const { style: { opacity, transform, ...look } = {}, ...others } = values;
  const isMovement = Object.keys(look).length + Object.keys(others).length === 0;
  if (isMovement && view instanceof HTMLElement) {
    if (opacity !== undefined) view.style.opacity = String(opacity);
    if (transform !== undefined) view.style.transform = createTransformValue(transform);
    if (!movedViews.has(view)) {
      // A picture of its own, or what moves would be painted anew each time.
      view.style.willChange = "transform, opacity";
      movedViews.add(view);
    }
    return true;
  }
  // Some values only step from one state to the next while others move.
  const now = JSON.stringify(values);
  const isSame = lastValues.get(view) === now;
  lastValues.set(view, now);
  return isSame;
}

/** React has drawn the view, and does not know where it had been moved to. */
function settleView(view: object, props: AnimatedProps): void {
  if (!movedViews.delete(view)) return;
  const { style } = view as HTMLElement;
  const { opacity, transform }: Style = StyleSheet.flatten(props.__getValue().style) ?? {};
  style.willChange = "";
  style.opacity = String(opacity ?? "");
  style.transform = transform ? createTransformValue(transform) : "";
}

// The library's changed lines find them there.
Object.assign(globalThis, { moveView, settleView });
