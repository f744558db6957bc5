import { type ReactElement, useEffect, useRef } from "react";
import { StyleSheet, View } from "react-native";
import { useTranslation } from "../../../../i18n/i18n";
import { useLatestRef } from "../../../../ui/hooks/useLatestRef";
import { KeyboardIcon } from "../../../../ui/icons/KeyboardIcon";
import { useKeyboardColors } from "../../keyboardColors";
import { useGestureInfoStore } from "../gestureInfo";
import { KeyboardPressable } from "../KeyboardPressable";
import { TextOnDark } from "../TextOnDark";
import { createIconProps } from "./noticeAppearance";

interface Props {
  icon: ReactElement;
  message: string | ReactElement;
  /** Element after the message, such as a button. */
  extra?: ReactElement;
  closable?: boolean;
  /**
   * Called when the user taps the toast or touches the keyboard outside it, usually to close the
   * toast.
   */
  onTouchAnywhere?(): void;
  onClose?(): void;
}

/**
 * Short message at the top of the keyboard. Touches outside the message reach the controls behind
 * it.
 */
export function KeyboardToast(props: Props) {
  const { icon, message, extra, closable, onTouchAnywhere, onClose } = props;
  const { t } = useTranslation();
  const { notice, noticeBorder, shadow, mutedTextOnDark } = useKeyboardColors();
  const boxStyle = {
    borderColor: noticeBorder,
    backgroundColor: notice,
    boxShadow: `0 4px 12px ${shadow}`,
  };
  const Container = onTouchAnywhere ? KeyboardPressable : View;
  const touchHandlers = useOnTouchOutside(onTouchAnywhere);
  return (
    <View pointerEvents="box-none" style={styles.wrapper}>
      <Container
        role="alert"
        // The `alert` role alone doesn't make TalkBack announce the message.
        aria-live="assertive"
        onPress={onTouchAnywhere}
        accessibilityHint={onTouchAnywhere && t("common__close")}
        {...touchHandlers}
        style={[styles.box, boxStyle, onTouchAnywhere && styles.wholeHeader]}
      >
        {icon}
        {typeof message === "object" ? (
          message
        ) : (
          <TextOnDark numberOfLines={MAX_MESSAGE_LINES} style={styles.message}>
            {message}
          </TextOnDark>
        )}
        {extra}
        {closable && (
          <KeyboardPressable
            role="button"
            testID="close-notice"
            accessibilityLabel={t("common__close")}
            hitSlop={CLOSE_HIT_SLOP}
            onPress={onClose}
            style={({ pressed }) => pressed && styles.pressed}
          >
            <KeyboardIcon {...createIconProps("close", mutedTextOnDark)} />
          </KeyboardPressable>
        )}
      </Container>
    </View>
  );
}

/**
 * Calls `onTouchOutside` when a finger touches the keyboard outside the toast, before the touched
 * control reacts. Touches on the toast don't count. Otherwise, the toast would close before the
 * user can complete a tap on one of its buttons.
 */
function useOnTouchOutside(onTouchOutside: (() => void) | undefined) {
  const gestureStore = useGestureInfoStore();
  const latestOnTouchOutside = useLatestRef(onTouchOutside);
  const isToastTouchedRef = useRef(false);
  useEffect(
    () =>
      gestureStore.subscribe((current, previous) => {
        if (current.isPanning && !previous.isPanning && !isToastTouchedRef.current)
          latestOnTouchOutside.current?.();
      }),
    [gestureStore, latestOnTouchOutside],
  );
  const createTouchHandler = (isTouched: boolean) => () => {
    isToastTouchedRef.current = isTouched;
  };
  return {
    onTouchStart: createTouchHandler(true),
    onTouchEnd: createTouchHandler(false),
    onTouchCancel: createTouchHandler(false),
  };
}

/** Keeps long messages from the server from covering the voice button. */
const MAX_MESSAGE_LINES = 5;
const ITEM_GAP = 8;
/** Hit slop of the close button. On the left, it ends at the neighbouring button. */
const CLOSE_HIT_SLOP = { top: 16, right: 12, bottom: 16, left: ITEM_GAP };

const styles = StyleSheet.create({
  wrapper: {
    ...StyleSheet.absoluteFill,
    alignItems: "center",
    paddingTop: 12,
    paddingHorizontal: 12,
  },
  box: {
    maxWidth: "100%",
    // Gives toasts with and without a button the same height.
    minHeight: 50,
    flexDirection: "row",
    alignItems: "center",
    gap: ITEM_GAP,
    paddingVertical: 8,
    paddingHorizontal: 12,
    borderWidth: 1,
    borderRadius: 12,
  },
  /**
   * Covers the whole header. Only for toasts that close on any touch, because others would block
   * the page switcher.
   */
  wholeHeader: { width: "100%" },
  message: { flexGrow: 1, flexShrink: 1, minWidth: 0, fontSize: 14, lineHeight: 16 },
  pressed: { opacity: 0.5 },
});
