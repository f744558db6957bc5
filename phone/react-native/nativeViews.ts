import type { ComponentType } from "react";

/** Native views that the apps look up by name; the page draws each with its own means. */
const views: Record<string, ComponentType<never>> = {};

export function requireNativeComponent(name: string): ComponentType<never> {
  const view = views[name];
  if (!view) throw new Error(`This phone has no native view "${name}".`);
  return view;
}
