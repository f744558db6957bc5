import { type ReactElement, useEffect, useRef } from "react";
import { StyleSheet, View } from "react-native";
import { useTranslation } from "../../../../i18n/i18n";
import { useLatestRef } from "../../../../ui/hooks/useLatestRef";
import { KeyboardIcon } from "../../../../ui/icons/KeyboardIcon";
import { useKeyboardColors } from "../../keyboardColors";
import { useGestureInfoStore } from "../gestureInfo";
import { KeyboardPressable } from "../KeyboardPressable";
import { TextOnDark } from "../TextOnDark";
import { iconProps } from "./noticeLook";

interface Props {
  icon: ReactElement;
  message: string | ReactElement;
  /** Stands after the message. */
  extra?: ReactElement;
  closable?: boolean;
  /** The next touch takes it away, wherever it is. */
  onTouch?(): void;
  onClose?(): void;
}

/** A line of words over the keyboard's top. What a finger does beside it is done as ever. */
export function KeyboardToast(props: Props) {
  const { icon, message, extra, closable, onTouch, onClose } = props;
  const { t } = useTranslation();
  const { notice, noticeLine, shadow, quietTextOnDark } = useKeyboardColors();
  const look = {
    borderColor: noticeLine,
    backgroundColor: notice,
    boxShadow: `0 4px 12px ${shadow}`,
  };
  const Box = onTouch ? KeyboardPressable : View;
  const touchHandlers = useTouchBeside(onTouch);
  return (
    <View pointerEvents="box-none" style={styles.wrapper}>
      <Box
        role="alert"
        // Read out as it comes: phones do not do so for the role alone.
        aria-live="assertive"
        onPress={onTouch}
        accessibilityHint={onTouch && t("common__close")}
        {...touchHandlers}
        style={[styles.box, look]}
      >
        {icon}
        {typeof message === "object" ? (
          message
        ) : (
          <TextOnDark numberOfLines={MOST_LINES} style={styles.message}>
            {message}
          </TextOnDark>
        )}
        {extra}
        {closable && (
          <KeyboardPressable
            role="button"
            testID="close-notice"
            accessibilityLabel={t("common__close")}
            hitSlop={CLOSE_SLOP}
            onPress={onClose}
            style={({ pressed }) => pressed && styles.pressed}
          >
            <KeyboardIcon {...iconProps("close", quietTextOnDark)} />
          </KeyboardPressable>
        )}
      </Box>
    </View>
  );
}

/**
 * Calls back before a touch does what it was meant for. Not for one on the toast itself,
 * which would go before the finger on one of its buttons is lifted.
 */
function useTouchBeside(onTouch: (() => void) | undefined) {
  const gestures = useGestureInfoStore();
  const latest = useLatestRef(onTouch);
  const isOnToast = useRef(false);
  useEffect(
    () =>
      gestures.subscribe((now, before) => {
        if (now.isPanning && !before.isPanning && !isOnToast.current) latest.current?.();
      }),
    [gestures, latest],
  );
  const set = (isOn: boolean) => () => {
    isOnToast.current = isOn;
  };
  return { onTouchStart: set(true), onTouchEnd: set(false), onTouchCancel: set(false) };
}

/** More would cover the microphone: what servers say has no end. */
const MOST_LINES = 5;
const GAP = 8;
/** As far as the button before it. */
const CLOSE_SLOP = { top: 16, right: 12, bottom: 16, left: GAP };

const styles = StyleSheet.create({
  wrapper: {
    ...StyleSheet.absoluteFill,
    alignItems: "center",
    paddingTop: 12,
    paddingHorizontal: 12,
  },
  box: {
    maxWidth: "100%",
    // A line with a button is no higher than one without.
    minHeight: 50,
    flexDirection: "row",
    alignItems: "center",
    gap: GAP,
    paddingVertical: 8,
    paddingHorizontal: 12,
    borderWidth: 1,
    borderRadius: 12,
  },
  message: { flexShrink: 1, minWidth: 0, fontSize: 14, lineHeight: 16 },
  pressed: { opacity: 0.5 },
});
