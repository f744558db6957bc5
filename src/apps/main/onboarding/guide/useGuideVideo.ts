import { useNavigation } from "@react-navigation/native";
import { useEffect, useState } from "react";
import { AppState } from "react-native";
import { PictureInPictureModule } from "../../../../foundation/native/PictureInPictureModule";
import { IS_ANDROID, IS_IOS } from "../../../../foundation/platformConstants";
import { useAccessibilityState } from "../../../../foundation/state/accessibilityState";
import { useLatestRef } from "../../../../ui/hooks/useLatestRef";

/** Android draws a video black until it has its place on the page. */
const BEFORE_VIDEO = 300;

/** Shows a guide's video a moment after its place, and keeps it in sight when people leave the app. */
export function useGuideVideo(isWanted: boolean, staysInSight: boolean, videoKey: number) {
  const [isDrawn, setDrawn] = useState(IS_IOS);
  const [isPaused, setPaused] = useState(false);
  const isMotionReduced = useAccessibilityState((state) => state.isMotionReduced);
  const [isStarted, setStarted] = useState(false);
  /** How often the small window has ended. */
  const [returns, setReturns] = useState(0);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each new video and each return begins anew
  useEffect(() => {
    if (!IS_ANDROID) return;
    setDrawn(false);
    if (!isWanted) return;
    const timer = setTimeout(() => setDrawn(true), BEFORE_VIDEO);
    return () => clearTimeout(timer);
  }, [isWanted, videoKey, returns]);

  const navigation = useNavigation();
  const leaves = useLatestRef(isWanted && staysInSight);
  useEffect(() => {
    if (!IS_ANDROID) return;
    const subscription = AppState.addEventListener("change", (state) => {
      if (state === "active") setPaused(false);
      if (state !== "background") return;
      // The small window would show the page in front, whichever that is.
      const isSeen = leaves.current && navigation.isFocused();
      enterSmallWindow(isSeen).catch(() => setPaused(!isInFront()));
    });
    return () => subscription.remove();
  }, [leaves, navigation]);

  return {
    isDrawn,
    playback: {
      paused: isPaused || (isMotionReduced && !isStarted),
      onPictureInPictureEnd: () => setReturns((count) => count + 1),
    },
    /** Users who have removed animations start the video themselves. */
    toggle: isMotionReduced ? () => setStarted(!isStarted) : undefined,
  };
}

const isInFront = () => AppState.currentState === "active";

/** Rejects when the video goes out of sight, or was back before the phone had answered. */
async function enterSmallWindow(isWanted: boolean): Promise<void> {
  const isPossible = isWanted && (await PictureInPictureModule?.isSupported());
  if (!isPossible || isInFront()) throw new Error("No window.");
  await PictureInPictureModule?.enterPictureInPictureMode(3, 4);
}
