import { requireNativeComponent, type ViewProps } from "react-native";

export interface VideoViewProps extends ViewProps {
  /**
   * A video packaged with the app, which loops without sound, stretched to the view. On Android,
   * the name of a resource in `raw`: `src_assets_videos_permission_add_keyboard_android`.
   */
  source: string;
  paused?: boolean;
  /** Becomes the small window by itself where the system can do that. */
  enterPictureInPictureOnLeave?: boolean;
  onPictureInPictureEnd?: () => void;
}

/**
 * In picture-in-picture, the video fills the whole window. On Android, the view lays it over the
 * activity's content itself (`onPictureInPictureModeChanged`): the activity is paused, and React
 * Native draws nothing.
 */
export const VideoView = requireNativeComponent<VideoViewProps>("VideoView");
