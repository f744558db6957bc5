import { requireNativeComponent, type ViewProps } from "react-native";

export interface WebPageViewProps extends ViewProps {
  url: string;
}

/** Shows a web page as a part of a screen. */
export const WebPageView = requireNativeComponent<WebPageViewProps>("WebPageView");
