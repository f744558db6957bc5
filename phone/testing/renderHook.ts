import { createElement, type ReactNode } from "react";
import { flushSync } from "react-dom";
import { createRoot, type Root } from "react-dom/client";
import { afterEach } from "vitest";

const mountedRoots = new Set<Root>();

/**
 * Renders a component that calls the hook. When this function returns, the hook's effects have run.
 *
 * The test needs a DOM: put `// @vitest-environment jsdom` in its first line. `wrapper` can add the
 * context providers that the hook needs.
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
    /** The value that the hook returned at the last render. */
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
