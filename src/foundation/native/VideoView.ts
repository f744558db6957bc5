import { requireNativeComponent, type ViewProps } from "react-native";

export interface VideoViewProps extends ViewProps {
  /**
   * A video that is packaged with the app. It plays in a loop without sound, stretched to the size
   * of the view. On Android, this is the name of a resource in `raw`, such as
   * `src_assets_videos_permission_add_keyboard_android`.
   */
  source: string;
  paused?: boolean;
  /** Starts picture-in-picture mode when the user leaves the app, if the system can do that. */
  enterPictureInPictureOnLeave?: boolean;
  onPictureInPictureEnd?: () => void;
}

/**
 * Plays a video. In picture-in-picture mode, the video fills the whole window. On Android, the view
 * itself places the video over the activity's content (`onPictureInPictureModeChanged`), because
 * React Native renders nothing while the activity is paused.
 */
export const VideoView = requireNativeComponent<VideoViewProps>("VideoView");
