import { requireNativeComponent, type ViewProps } from "react-native";

export interface VideoViewProps extends ViewProps {
  /** A video packaged with the app. It loops without sound, stretched to the view. */
  source: string | number;
  paused?: boolean;
  /** Becomes the small window by itself where the system can do that. */
  enterPictureInPictureOnLeave?: boolean;
  onPictureInPictureEnd?: () => void;
}

export const VideoView = requireNativeComponent<VideoViewProps>("VideoView");
