import { createElement, type ReactNode } from "react";
import { flushSync } from "react-dom";
import { createRoot, type Root } from "react-dom/client";
import { afterEach } from "vitest";

const mountedRoots = new Set<Root>();

/**
 * Renders a component that calls the hook. The effects of the hook have run when this function
 * returns.
 *
 * The test needs a DOM: put `// @vitest-environment jsdom` in its first line. `wrapper` adds the
 * contexts that the hook reads.
 */
export function renderHook<Value>(
  useHook: () => Value,
  wrapper: (component: ReactNode) => ReactNode = (component) => component,
) {
  let current: Value;
  const onValue = (value: Value) => {
    current = value;
  };
  const root = createRoot(document.createElement("div"));
  const render = () =>
    flushSync(() => root.render(wrapper(createElement(HookRunner<Value>, { useHook, onValue }))));
  mountedRoots.add(root);
  render();
  return {
    /** What the hook returned the last time it ran. */
    get current(): Value {
      return current;
    },
    render,
    unmount: () => unmount(root),
  };
}

function HookRunner<Value>(props: { useHook: () => Value; onValue(value: Value): void }) {
  props.onValue(props.useHook());
  return null;
}

function unmount(root: Root): void {
  if (mountedRoots.delete(root)) flushSync(() => root.unmount());
}

afterEach(() => {
  for (const root of [...mountedRoots]) unmount(root);
});
