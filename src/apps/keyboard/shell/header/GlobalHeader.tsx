import { type RefObject, useEffect, useRef } from "react";
import { Animated, type GestureResponderEvent, StyleSheet, View } from "react-native";
import {
  VoiceRecorderStatusEnum,
  VoiceSessionModeEnum,
} from "../../../../foundation/native/stored/voiceEnums";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { getInputMethodByView } from "../../../../input-methods/inputMethods";
import { useKeyboardSettingsState } from "../../../../input-methods/settings/keyboardSettingsState";
import { useInputMethodEngineState } from "../../../../keyboard-engine/composition/inputMethodEngineState";
import { useKeyboardContext } from "../../../../keyboard-engine/host/keyboardContext";
import { keyboardInputService } from "../../../../keyboard-engine/host/keyboardInputService";
import { useIsDictationShown } from "../../../../keyboard-engine/recording/voiceAnimations";
import { TALVORAN_SCHEME } from "../../../../keyboard-engine/talvoranScheme";
import { useVoiceTooltipState } from "../../../../keyboard-engine/tips/voiceTooltipState";
import { useIsDictationActive } from "../../../../services/voice/dictation";
import { useVoiceRecorderState } from "../../../../services/voice/voiceRecorderStore";
import { KeyboardIcon } from "../../../../ui/icons/KeyboardIcon";
import { useKeyboardColors } from "../../keyboardColors";
import { useGestureInfoStore } from "../gestureInfo";
import { KeyboardPressable } from "../KeyboardPressable";
import { keyboardTouchEvent } from "../keyboardTouchEvent";
import { useSelectModeContext } from "../selectMode";
import { useSwipeInfoState } from "../swipeInfo";
import { useSwipeTouchLock } from "../useSwipeTouchLock";
import { GLOBAL_HEADER_HEIGHT, GLOBAL_HEADER_TOP } from "./headerLayout";
import { KeyboardPageSwitcher } from "./KeyboardPageSwitcher";

const { PROCESSING } = VoiceRecorderStatusEnum;

/** Bar at the top of the keyboard, with the logo and the page switcher. */
export function GlobalHeader() {
  const { coveredOpacityAnim: opacity } = useSelectModeContext();
  const isDictating = useIsDictationShown();
  const isCovered = useIsHeaderCovered();
  const headerReappearedAt = useHeaderReappearTimeRef(isCovered);
  if (isCovered && !isDictating) return null;
  return (
    <Animated.View pointerEvents="box-none" style={[styles.header, { opacity }]}>
      {isDictating ? (
        <DictationLogo />
      ) : (
        <>
          <HomeButton headerReappearedAt={headerReappearedAt} />
          <KeyboardPageSwitcher />
        </>
      )}
    </Animated.View>
  );
}

/**
 * Whether the typing toolbar covers the header. This is the case while there are candidates and,
 * with some input methods, while there is composing text.
 */
function useIsHeaderCovered(): boolean {
  const hasCandidates = useInputMethodEngineState(({ candidates }) => candidates.length > 0);
  const isComposing = useInputMethodEngineState(({ composition }) => composition.preedit !== "");
  const currentIndex = useSwipeInfoState((state) => state.currentIndex);
  const entry = useKeyboardSettingsState((state) => state.entries[currentIndex]);
  if (hasCandidates || !isComposing) return hasCandidates;
  const behaviors = entry && getInputMethodByView(entry)?.behaviors;
  return Boolean(behaviors?.showCompositionInline || behaviors?.compositionCandidateAdaptiveLayout);
}

/** Returns a ref with the timestamp of the touch that made the header visible again. */
function useHeaderReappearTimeRef(isCovered: boolean): RefObject<number> {
  const gestureStore = useGestureInfoStore();
  const headerReappearedAt = useRef(Number.NaN);
  useEffect(() => {
    if (!isCovered) return;
    return () => {
      headerReappearedAt.current = gestureStore.getState().pressedAt ?? Number.NaN;
    };
  }, [isCovered, gestureStore]);
  return headerReappearedAt;
}

/**
 * After a touch that makes the header replace the candidates, taps on the logo are ignored for this
 * long, because they were probably meant for a candidate.
 */
const LOGO_TAP_IGNORE_DURATION_MS = 800;

/** Logo that opens the main app's home screen, unless the user is typing in the main app. */
function HomeButton({ headerReappearedAt }: { headerReappearedAt: RefObject<number> }) {
  const { isSelfApp } = useKeyboardContext();
  const { lockSwipeTouch, unlockSwipeTouch } = useSwipeTouchLock();
  const openHomeScreen = ({ nativeEvent: { timestamp } }: GestureResponderEvent) => {
    if (timestamp - headerReappearedAt.current < LOGO_TAP_IGNORE_DURATION_MS) return;
    if (!isSelfApp) fireAndForget(keyboardInputService.openURL(TALVORAN_SCHEME.HOME));
    keyboardTouchEvent.emit("buttonPress");
  };
  return (
    <KeyboardPressable
      role="button"
      accessibilityLabel="Talvoran"
      // The hit slop is smaller at the bottom, because the keys begin there.
      hitSlop={{ top: 10, bottom: 2 }}
      onPressIn={lockSwipeTouch}
      onPressOut={unlockSwipeTouch}
      onPress={openHomeScreen}
      style={({ pressed }) => [styles.logo, pressed && styles.pressed]}
    >
      <Logo name="logoTitle" />
    </KeyboardPressable>
  );
}

function DictationLogo() {
  const { touchLockHandlers } = useSwipeTouchLock();
  const isTranslating = useIsDictationActive(VoiceSessionModeEnum.TRANSLATION);
  const isProcessing = useVoiceRecorderState(({ status }) => status === PROCESSING);
  const { finishDictationTipVisible } = useVoiceTooltipState();
  // Hide the app's name next to the logo when the target language or a tip needs the space.
  const isTitleHidden = (isTranslating && !isProcessing) || finishDictationTipVisible;
  return (
    <View style={styles.logo} {...touchLockHandlers}>
      <Logo name={isTitleHidden ? "logoNoTitle" : "logoTitle"} />
    </View>
  );
}

function Logo({ name }: { name: "logoTitle" | "logoNoTitle" }) {
  return <KeyboardIcon name={name} color={useKeyboardColors().text} />;
}

const styles = StyleSheet.create({
  header: {
    position: "absolute",
    top: GLOBAL_HEADER_TOP,
    left: 18,
    right: 18,
    height: GLOBAL_HEADER_HEIGHT,
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "space-between",
  },
  logo: { height: 36, justifyContent: "center" },
  pressed: { opacity: 0.5 },
});
