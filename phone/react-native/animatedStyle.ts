import { StyleSheet } from "react-native-web";
import { createTransformValue } from "react-native-web/dist/exports/StyleSheet/preprocess";

interface AnimatedStyle {
  opacity?: number;
  transform?: unknown[];
}

/** The library's record of a view whose properties are animated. */
interface AnimatedProps {
  __getValue(): { style?: unknown };
  __getAnimatedValue(): { style?: AnimatedStyle };
}

const movedViews = new WeakSet<object>();
const lastValues = new WeakMap<object, string>();

/**
 * Moves, sizes and fades a view without asking React, as a phone's own
 * animations do. False when React has to draw it anew.
 */
function applyAnimatedStyle(view: object, props: AnimatedProps): boolean {
  const values = props.__getAnimatedValue();
  const { style: { opacity, transform, ...otherStyles } = {}, ...otherProps } = values;
  const canSkipRender = Object.keys(otherStyles).length + Object.keys(otherProps).length === 0;
  if (canSkipRender && view instanceof HTMLElement) {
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
  const currentValues = JSON.stringify(values);
  const isUnchanged = lastValues.get(view) === currentValues;
  lastValues.set(view, currentValues);
  return isUnchanged;
}

/** React has drawn the view, and does not know where it had been moved to. */
function commitAnimatedStyle(view: object, props: AnimatedProps): void {
  if (!movedViews.delete(view)) return;
  const { style } = view as HTMLElement;
  const { opacity, transform }: AnimatedStyle = StyleSheet.flatten(props.__getValue().style) ?? {};
  style.willChange = "";
  style.opacity = String(opacity ?? "");
  style.transform = transform ? createTransformValue(transform) : "";
}

// The library's changed lines find them there.
Object.assign(globalThis, { applyAnimatedStyle, commitAnimatedStyle });
