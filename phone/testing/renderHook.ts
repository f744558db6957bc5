import { createElement, type ReactNode } from "react";
import { flushSync } from "react-dom";
import { createRoot, type Root } from "react-dom/client";
import { afterEach } from "vitest";

const mountedRoots = new Set<Root>();

/**
 * Runs a hook in a component of its own; its effects have run on return. The
 * test needs a page: `// @vitest-environment jsdom` in its first line. `wrapper` puts
 * the contexts around it that the hook reads.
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
    /** What the hook returned when it last ran. */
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
