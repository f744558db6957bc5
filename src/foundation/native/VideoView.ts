import { requireNativeComponent, type ViewProps } from "react-native";

export interface VideoViewProps extends ViewProps {
  /** Where a video packaged with the app lies. It loops without sound, stretched to the view. */
  source: string;
  paused?: boolean;
  /** Becomes the small window by itself where the system can do that. */
  enterPictureInPictureOnLeave?: boolean;
  onPictureInPictureEnd?: () => void;
}

export const VideoView = requireNativeComponent<VideoViewProps>("VideoView");
