import { type RefObject, useLayoutEffect } from "react";

type OnLayout = (event: {
  nativeEvent: { layout: Record<"x" | "y" | "width" | "height", number>; target: Element };
}) => void;

const handlers = new WeakMap<Element, OnLayout>();

const observer = new ResizeObserver((entries) => {
  for (const { target } of entries) {
    // A page that another one hides keeps its measures.
    if (!target.checkVisibility()) continue;
    const view = target as HTMLElement;
    const layout = {
      x: view.offsetLeft + (view.offsetParent?.clientLeft ?? 0),
      y: view.offsetTop + (view.offsetParent?.clientTop ?? 0),
      width: view.offsetWidth,
      height: view.offsetHeight,
    };
    handlers.get(target)?.({ nativeEvent: { layout, target } });
  }
});

/**
 * Calls `onLayout` with a view's size and its place in its parent. In place of
 * react-native-web's, which asks every view around it, twice: in a long list
 * that takes longer than drawing the row.
 */
export default function useElementLayout(
  ref: RefObject<HTMLElement | null>,
  onLayout?: OnLayout | null,
): void {
  const isMeasured = Boolean(onLayout);
  useLayoutEffect(() => {
    if (ref.current && onLayout) handlers.set(ref.current, onLayout);
  }, [ref, onLayout]);
  useLayoutEffect(() => {
    const element = ref.current;
    if (!element || !isMeasured) return;
    observer.observe(element);
    return () => observer.unobserve(element);
  }, [ref, isMeasured]);
}
