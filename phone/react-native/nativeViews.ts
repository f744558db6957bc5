import type { ComponentType } from "react";
import { UIManager as WebUIManager } from "react-native-web";
import { BlurView } from "./BlurView";
import { VideoView } from "./VideoView";
import { WebPageView } from "./WebPageView";

/** Native views that the apps look up by name; the page draws each with its own means. */
const views: Record<string, ComponentType<never>> = {
  QVBlurViewModule: BlurView,
  VideoView,
  WebPageView,
};

export const UIManager = {
  ...WebUIManager,
  hasViewManagerConfig: (name: string) => name in views,
};

export function requireNativeComponent(name: string): ComponentType<never> {
  const view = views[name];
  if (!view) throw new Error(`This phone has no native view "${name}".`);
  return view;
}
