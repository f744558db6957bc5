import { type ComponentProps, useRef } from "react";
import { Animated, type StyleProp, StyleSheet, View, type ViewStyle } from "react-native";
import {
  VoiceProcessModeEnum,
  VoiceRecorderStatusEnum,
} from "../../../../foundation/native/stored/voiceEnums";
import { useTranslation } from "../../../../i18n/i18n";
import { progressAnim } from "../../../../keyboard-engine/recording/voiceAnimations";
import { useTrackedTranscriptState } from "../../../../keyboard-engine/transcript/trackedTranscriptState";
import { useVoiceRecorderState } from "../../../../services/voice/voiceRecorderStore";
import { KeyboardIcon } from "../../../../ui/icons/KeyboardIcon";
import { useKeyboardColors } from "../../keyboardColors";
import { KeyboardPressable } from "../../shell/KeyboardPressable";
import { withButtonPressEvent } from "../../shell/keyboardTouchEvent";
import { useBoxOnlyPointerEvents } from "../../shell/useBoxOnlyPointerEvents";
import { isVoiceIdle, useDictationButton } from "../useDictationButton";
import { AudioRipple, type AudioRippleProps } from "./AudioRipple";
import { ShimmerText } from "./ShimmerText";
import { useVoiceAnimated, type VoiceButtonSizes } from "./useVoiceAnimated";
import { VoiceButtonMask } from "./VoiceButtonMask";
import {
  VOICE_IDLE_SIZE,
  VOICE_PROCESSING_SEARCHING_SIZE,
  VOICE_PROCESSING_THINKING_SIZE,
  VOICE_RECORDING_SIZE,
} from "./voiceButtonSizes";

const { STARTING, RECORDING, PROCESSING } = VoiceRecorderStatusEnum;

interface Props extends Partial<VoiceButtonSizes> {
  nativeID?: string;
  testID?: string;
  /**
   * `onMicPress`, `onMicLongPress` and `onTranslate` are called only while no dictation is active.
   */
  onMicPress?(isTouch: boolean): void;
  onMicLongPress?(): void;
  /**
   * Called by an accessibility action that starts a translation. Screen reader users can't hold the
   * button and slide to a mode.
   */
  onTranslate?(): void;
  onStop?(): void;
  calculateScaleAnimValue?(level: number): number;
  calculateMaskScaleAnimValue?(level: number): number;
  rippleProps?: AudioRippleProps;
  iconProps?: Partial<ComponentProps<typeof KeyboardIcon>>;
  contentStyle?: StyleProp<ViewStyle>;
  maskStyle?: StyleProp<ViewStyle>;
  style?: StyleProp<ViewStyle>;
}

const LONG_PRESS_DELAY_MS = 300;

/** Button that starts and stops a recording, and displays the state of the dictation. */
export function VoiceButton(props: Props) {
  const { t } = useTranslation();
  const { onMicPress, onMicLongPress, onTranslate, onStop, contentStyle, maskStyle, style } = props;
  const {
    idleSize = VOICE_IDLE_SIZE,
    recordingSize = VOICE_RECORDING_SIZE,
    thinkingSize = VOICE_PROCESSING_THINKING_SIZE,
    searchingSize = VOICE_PROCESSING_SEARCHING_SIZE,
    calculateScaleAnimValue = (level) => Math.min(1.25, 1 + 0.4 * level),
    calculateMaskScaleAnimValue = (level) => Math.min(1.6, 1 + 1.8 * level),
  } = props;
  const { recorderStatus, processMode } = useDisplayedStatus();
  const animated = useVoiceAnimated({
    recorderStatus,
    processMode,
    progressAnim,
    idleSize,
    recordingSize,
    thinkingSize,
    searchingSize,
    calculateScaleAnimValue,
    calculateMaskScaleAnimValue,
  });

  const scaledViewRef = useRef<View>(null);
  const { touchableProps } = useDictationButton({
    ref: scaledViewRef,
    longPressDelayMs: LONG_PRESS_DELAY_MS,
    onStart: onMicPress,
    onHold: onMicLongPress,
    onStop,
  });

  const { widthAnim: width, heightAnim: height, scaleAnim: scale, bgColorAnim } = animated;
  return (
    <View
      pointerEvents="box-none"
      nativeID={props.nativeID}
      testID={props.testID}
      style={[styles.area, style]}
    >
      {animated.isFullSize && (
        <VoiceButtonMask size={recordingSize} scale={animated.maskScaleAnim} style={maskStyle} />
      )}
      <Animated.View ref={scaledViewRef} style={[{ transform: [{ scale }] }, contentStyle]}>
        <KeyboardPressable
          accessibilityRole="button"
          // Let the button itself receive all touches. The bars and the icon replace each other
          // during a touch. If they received it, the touch-up event would be lost.
          pointerEvents={useBoxOnlyPointerEvents()}
          accessibilityLabel={animated.processText ?? t(getActionTranslationKey(recorderStatus))}
          accessibilityActions={
            onTranslate && [
              { name: "translate", label: t("voice_dictation__select_mode__translate") },
            ]
          }
          onAccessibilityAction={() => {
            if (isVoiceIdle()) onTranslate?.();
          }}
          {...touchableProps}
          onPress={withButtonPressEvent(touchableProps.onPress)}
          onLongPress={withButtonPressEvent(touchableProps.onLongPress)}
          style={({ pressed }) => pressed && isVoiceIdle() && styles.pressed}
        >
          <Animated.View style={[styles.body, { width, height, backgroundColor: bgColorAnim }]}>
            {animated.processText ? (
              <ProcessingIndicator
                text={animated.processText}
                width={isSearching(processMode) ? searchingSize.width : thinkingSize.width}
              />
            ) : (
              <ButtonContent status={recorderStatus} {...props} />
            )}
          </Animated.View>
        </KeyboardPressable>
      </Animated.View>
    </View>
  );
}

interface ButtonContentProps extends Pick<Props, "rippleProps" | "iconProps"> {
  status: VoiceRecorderStatusEnum;
}

function ButtonContent({ status, rippleProps, iconProps }: ButtonContentProps) {
  const { textOnPrimary } = useKeyboardColors();
  if (status === STARTING) return null;
  if (status === RECORDING) return <AudioRipple {...rippleProps} />;
  return (
    <KeyboardIcon name="microphone" width={20} height={20} color={textOnPrimary} {...iconProps} />
  );
}

/**
 * Label on a band that gradually fills the button. It is displayed while the user waits for the
 * transcript.
 */
function ProcessingIndicator({ text, width }: { text: string; width: number }) {
  const { progress } = useKeyboardColors();
  const translateX = progressAnim.interpolate({ inputRange: [0, 1], outputRange: [0, width] });
  return (
    <>
      <Animated.View
        style={[styles.band, { backgroundColor: progress, transform: [{ translateX }] }]}
      />
      <ShimmerText style={{ width }}>{text}</ShimmerText>
    </>
  );
}

/** Returns the translation key of the accessibility label. The label describes what a tap does. */
const getActionTranslationKey = (status: VoiceRecorderStatusEnum) =>
  status === RECORDING
    ? "voice_dictation__speak_title__tap_again_to_finish"
    : "voice_dictation__speak_title__tap_to_speak";

const isSearching = (mode?: VoiceProcessModeEnum) => mode === VoiceProcessModeEnum.SEARCHING;

/**
 * Returns the status that the button displays. This is also "processing" while the keyboard
 * replaces a long text with its rewritten version.
 */
function useDisplayedStatus() {
  const isRewriting = useTrackedTranscriptState((state) => state.isRewriting);
  const status = useVoiceRecorderState((state) => state.status);
  const processMode = useVoiceRecorderState((state) => state.processMode);
  return { recorderStatus: isRewriting ? PROCESSING : status, processMode };
}

const styles = StyleSheet.create({
  area: { width: "100%", height: 150, alignItems: "center", justifyContent: "center" },
  pressed: { opacity: 0.6 },
  body: {
    alignItems: "center",
    justifyContent: "center",
    overflow: "hidden",
    borderRadius: 200,
  },
  band: { position: "absolute", top: 0, bottom: 0, right: "100%", width: "200%" },
});
