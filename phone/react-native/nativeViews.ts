import type { ComponentType } from "react";
import { UIManager as WebUIManager } from "react-native-web";
import { BlurView } from "./BlurView";
import { VideoView } from "./VideoView";
import { WebPageView } from "./WebPageView";

/** Native views that the apps look up by name; the page draws each with its own means. */
const viewComponents: Record<string, ComponentType<never>> = {
  QVBlurViewModule: BlurView,
  VideoView,
  WebPageView,
};

export const UIManager = {
  ...WebUIManager,
  hasViewManagerConfig: (name: string) => name in viewComponents,
};

export function requireNativeComponent(name: string): ComponentType<never> {
  const component = viewComponents[name];
  if (!component) throw new Error(`This phone has no native view "${name}".`);
  return component;
}
