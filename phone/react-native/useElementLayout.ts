import { type RefObject, useLayoutEffect } from "react";

type LayoutHandler = (event: {
  nativeEvent: { layout: Record<"x" | "y" | "width" | "height", number>; target: Element };
}) => void;

const layoutHandlers = new WeakMap<Element, LayoutHandler>();

const resizeObserver = new ResizeObserver((entries) => {
  for (const { target } of entries) {
    // Skip pages that are hidden by another page, so that they keep their layout.
    if (!target.checkVisibility()) continue;
    const view = target as HTMLElement;
    const layout = {
      x: view.offsetLeft + (view.offsetParent?.clientLeft ?? 0),
      y: view.offsetTop + (view.offsetParent?.clientTop ?? 0),
      width: view.offsetWidth,
      height: view.offsetHeight,
    };
    layoutHandlers.get(target)?.({ nativeEvent: { layout, target } });
  }
});

/**
 * Calls `onLayout` with the size of a view and its position in its parent, initially and after each
 * size change.
 *
 * This hook replaces the one in react-native-web, which measures all parents of the view twice.
 * That takes longer than rendering a row of a long list.
 */
export default function useElementLayout(
  ref: RefObject<HTMLElement | null>,
  onLayout?: LayoutHandler | null,
): void {
  const isMeasured = Boolean(onLayout);
  useLayoutEffect(() => {
    if (ref.current && onLayout) layoutHandlers.set(ref.current, onLayout);
  }, [ref, onLayout]);
  useLayoutEffect(() => {
    const element = ref.current;
    if (!element || !isMeasured) return;
    resizeObserver.observe(element);
    return () => resizeObserver.unobserve(element);
  }, [ref, isMeasured]);
}
