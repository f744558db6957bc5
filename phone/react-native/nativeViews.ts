import type { ComponentType } from "react";
import { UIManager as WebUIManager } from "react-native-web";
import { BlurView } from "./BlurView";
import { VideoView } from "./VideoView";
import { WebPageView } from "./WebPageView";

/** Browser implementations of native views, by the name that the apps use for them. */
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
