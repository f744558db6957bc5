import type { ComponentType } from "react";
import { UIManager as WebUIManager } from "react-native-web";
import { BlurView } from "./BlurView";
import { VideoView } from "./VideoView";
import { WebPageView } from "./WebPageView";

/** The browser versions of native views, by the name with which the apps request them. */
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
  if (!component) throw new Error(`The simulated phone has no native view "${name}".`);
  return component;
}
