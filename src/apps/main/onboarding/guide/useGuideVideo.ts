import { useNavigation } from "@react-navigation/native";
import { useEffect, useState } from "react";
import { AppState } from "react-native";
import { PictureInPictureModule } from "../../../../foundation/native/PictureInPictureModule";
import { IS_ANDROID, IS_IOS } from "../../../../foundation/platformConstants";
import { useAccessibilityState } from "../../../../foundation/state/accessibilityState";
import { useLatestRef } from "../../../../ui/hooks/useLatestRef";

/** Android draws a video black until it has its place on the page. */
const VIDEO_DELAY_MS = 300;

/** Shows a guide's video a moment after its place, and keeps it in sight when people leave the app. */
export function useGuideVideo(
  hasVideo: boolean,
  enterPictureInPictureOnLeave: boolean,
  videoKey: number,
) {
  const [isVisible, setVisible] = useState(IS_IOS);
  const [isPaused, setPaused] = useState(false);
  const isMotionReduced = useAccessibilityState((state) => state.isMotionReduced);
  const [isStartedByUser, setStartedByUser] = useState(false);
  /** How often the small window has ended. */
  const [pictureInPictureEndCount, setPictureInPictureEndCount] = useState(0);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each new video and each return begins anew
  useEffect(() => {
    if (!IS_ANDROID) return;
    setVisible(false);
    if (!hasVideo) return;
    const timer = setTimeout(() => setVisible(true), VIDEO_DELAY_MS);
    return () => clearTimeout(timer);
  }, [hasVideo, videoKey, pictureInPictureEndCount]);

  const navigation = useNavigation();
  const canEnterPictureInPictureRef = useLatestRef(hasVideo && enterPictureInPictureOnLeave);
  useEffect(() => {
    if (!IS_ANDROID) return;
    const subscription = AppState.addEventListener("change", (state) => {
      if (state === "active") setPaused(false);
      if (state !== "background") return;
      // The small window would show the page in front, whichever that is.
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
    /** Users who have removed animations start the video themselves. */
    togglePlayback: isMotionReduced ? () => setStartedByUser(!isStartedByUser) : undefined,
  };
}

const isAppActive = () => AppState.currentState === "active";

/** Rejects when the video goes out of sight, or was back before the phone had answered. */
async function enterPictureInPicture(shouldEnter: boolean): Promise<void> {
  const canEnter = shouldEnter && (await PictureInPictureModule?.isSupported());
  if (!canEnter || isAppActive()) throw new Error("No window.");
  await PictureInPictureModule?.enterPictureInPictureMode(3, 4);
}
