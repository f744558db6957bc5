import { useNavigation } from "@react-navigation/native";
import { useEffect, useState } from "react";
import { AppState } from "react-native";
import { PictureInPictureModule } from "../../../../foundation/native/PictureInPictureModule";
import { IS_ANDROID, IS_IOS } from "../../../../foundation/platformConstants";
import { useAccessibilityState } from "../../../../foundation/state/accessibilityState";
import { useLatestRef } from "../../../../ui/hooks/useLatestRef";

/**
 * Delay before the video is displayed on Android. Until the layout is complete, the video would be
 * black.
 */
const VIDEO_DISPLAY_DELAY_MS = 300;

/**
 * Controls the video of a guide. On Android, shows it after a short delay. If
 * `enterPictureInPictureOnLeave` is true, continues it in a picture-in-picture window when the user
 * leaves the app.
 */
export function useGuideVideo(
  hasVideo: boolean,
  enterPictureInPictureOnLeave: boolean,
  videoKey: number,
) {
  const [isVisible, setVisible] = useState(IS_IOS);
  const [isPaused, setPaused] = useState(false);
  const isMotionReduced = useAccessibilityState((state) => state.isMotionReduced);
  const [isStartedByUser, setStartedByUser] = useState(false);
  /**
   * Number of times that the picture-in-picture window has closed. Each time, the video is
   * displayed again after a delay.
   */
  const [pictureInPictureEndCount, setPictureInPictureEndCount] = useState(0);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new video and the return from picture-in-picture also restart the delay
  useEffect(() => {
    if (!IS_ANDROID) return;
    setVisible(false);
    if (!hasVideo) return;
    const timer = setTimeout(() => setVisible(true), VIDEO_DISPLAY_DELAY_MS);
    return () => clearTimeout(timer);
  }, [hasVideo, videoKey, pictureInPictureEndCount]);

  const navigation = useNavigation();
  const canEnterPictureInPictureRef = useLatestRef(hasVideo && enterPictureInPictureOnLeave);
  useEffect(() => {
    if (!IS_ANDROID) return;
    const subscription = AppState.addEventListener("change", (state) => {
      if (state === "active") setPaused(false);
      if (state !== "background") return;
      // Enter picture-in-picture only if this screen is on top, because the window would otherwise
      // display the screen that covers it.
      const shouldEnter = canEnterPictureInPictureRef.current && navigation.isFocused();
      enterPictureInPicture(shouldEnter).catch(() => setPaused(!isAppActive()));
    });
    return () => subscription.remove();
  }, [canEnterPictureInPictureRef, navigation]);

  return {
    isVisible,
    playbackProps: {
      paused: isPaused || (isMotionReduced && !isStartedByUser),
      onPictureInPictureEnd: () => setPictureInPictureEndCount((count) => count + 1),
    },
    /**
     * Starts or pauses the video. Defined only if the user has disabled animations, because the
     * video doesn't start automatically then.
     */
    togglePlayback: isMotionReduced ? () => setStartedByUser(!isStartedByUser) : undefined,
  };
}

const isAppActive = () => AppState.currentState === "active";

/**
 * Opens the picture-in-picture window if `shouldEnter` is true. Rejects if the window doesn't open,
 * for example because the user has already returned to the app.
 */
async function enterPictureInPicture(shouldEnter: boolean): Promise<void> {
  const canEnter = shouldEnter && (await PictureInPictureModule?.isSupported());
  if (!canEnter || isAppActive()) throw new Error("Picture-in-picture isn't possible.");
  await PictureInPictureModule?.enterPictureInPictureMode(3, 4);
}
