import { requireNativeComponent, type ViewProps } from "react-native";

export interface VideoViewProps extends ViewProps {
  /**
   * Name of a video that is bundled with the app. On Android, this is a resource in `raw`, such as
   * `src_assets_videos_permission_add_keyboard_android`. The video plays in a loop without sound,
   * stretched to the size of the view.
   */
  source: string;
  paused?: boolean;
  /**
   * Whether to start picture-in-picture mode when the user leaves the app, if the system supports
   * it.
   */
  enterPictureInPictureOnLeave?: boolean;
  onPictureInPictureEnd?: () => void;
}

/**
 * Plays a video. In picture-in-picture mode, the video must fill the whole window. React Native
 * renders nothing while the activity is paused, so on Android, the native view must move the video
 * on top of the activity's content in `onPictureInPictureModeChanged`.
 */
export const VideoView = requireNativeComponent<VideoViewProps>("VideoView");
