import { requireNativeComponent, type ViewProps } from "react-native";

export interface WebPageViewProps extends ViewProps {
  url: string;
}

/** Displays a web page inside a screen. */
export const WebPageView = requireNativeComponent<WebPageViewProps>("WebPageView");
