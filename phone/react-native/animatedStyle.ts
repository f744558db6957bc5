import { StyleSheet } from "react-native-web";
import { createTransformValue } from "react-native-web/dist/exports/StyleSheet/preprocess";

interface AnimatedStyle {
  opacity?: number;
  transform?: unknown[];
}

/** The part of React Native's `AnimatedProps` class that this file uses. */
interface AnimatedProps {
  __getValue(): { style?: unknown };
  __getAnimatedValue(): { style?: AnimatedStyle };
}

const directlyStyledViews = new WeakSet<object>();
const lastAnimatedValues = new WeakMap<object, string>();

/**
 * Applies animated values directly to the DOM element, without a re-render, like Android's native
 * animations. Returns false if React has to re-render the view.
 */
function applyAnimatedStyle(view: object, props: AnimatedProps): boolean {
  const values = props.__getAnimatedValue();
  const { style: { opacity, transform, ...otherStyles } = {}, ...otherProps } = values;
  const canSkipRender = Object.keys(otherStyles).length + Object.keys(otherProps).length === 0;
  if (canSkipRender && view instanceof HTMLElement) {
    if (opacity !== undefined) view.style.opacity = String(opacity);
    if (transform !== undefined) view.style.transform = createTransformValue(transform);
    if (!directlyStyledViews.has(view)) {
      // Create a compositing layer for the view, so that the browser doesn't repaint it in every
      // frame.
      view.style.willChange = "transform, opacity";
      directlyStyledViews.add(view);
    }
    return true;
  }
  // Some animated values change only in steps. Don't re-render if nothing has changed since the
  // last frame.
  const currentValues = JSON.stringify(values);
  const isUnchanged = lastAnimatedValues.get(view) === currentValues;
  lastAnimatedValues.set(view, currentValues);
  return isUnchanged;
}

/**
 * Updates the element's style after React has rendered the view, because React doesn't know the
 * latest animated values.
 */
function commitAnimatedStyle(view: object, props: AnimatedProps): void {
  if (!directlyStyledViews.delete(view)) return;
  const { style } = view as HTMLElement;
  const { opacity, transform }: AnimatedStyle = StyleSheet.flatten(props.__getValue().style) ?? {};
  style.willChange = "";
  style.opacity = String(opacity ?? "");
  style.transform = transform ? createTransformValue(transform) : "";
}

// The patched library code calls these functions (see `LIBRARY_PATCHES` in `build.ts`).
Object.assign(globalThis, { applyAnimatedStyle, commitAnimatedStyle });
