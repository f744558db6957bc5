import type { ReactElement } from "react";
import { Pressable, type StyleProp, StyleSheet, View, type ViewStyle } from "react-native";
import { KeyboardIcon } from "../../../../ui/icons/KeyboardIcon";
import { useKeyboardColors } from "../../keyboardColors";
import { TextOnDark } from "../TextOnDark";
import { iconProps } from "./noticeLook";

interface Props {
  icon: ReactElement;
  message: string | number | ReactElement;
  /** Stands after the message. */
  extra?: ReactElement;
  /** Lets touches beside the toast through to the keyboard. */
  persistent?: boolean;
  closable?: boolean;
  style?: StyleProp<ViewStyle>;
  onPress?(): void;
  onClose?(): void;
}

/** A line of words over the keyboard's top. */
export function KeyboardToast(props: Props) {
  const { icon, message, extra, persistent, closable, style, onPress, onClose } = props;
  const { notice, noticeLine, shadow, quietTextOnDark } = useKeyboardColors();
  const look = {
    borderColor: noticeLine,
    backgroundColor: notice,
    boxShadow: `0 4px 12px ${shadow}`,
  };
  const box = (
    <View role="alert" style={[styles.box, look]}>
      {icon}
      {typeof message === "object" ? (
        message
      ) : (
        <TextOnDark style={styles.message}>{message}</TextOnDark>
      )}
      {extra}
      {closable && (
        <Pressable
          role="button"
          testID="close-notice"
          hitSlop={12}
          onPress={onClose}
          style={({ pressed }) => pressed && styles.pressed}
        >
          <KeyboardIcon {...iconProps("close", quietTextOnDark)} />
        </Pressable>
      )}
    </View>
  );
  if (persistent) {
    return (
      <View pointerEvents="box-none" style={[styles.wrapper, style]}>
        {box}
      </View>
    );
  }
  return (
    <Pressable onPress={onPress} style={[styles.wrapper, style]}>
      {box}
    </Pressable>
  );
}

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
    gap: 8,
    paddingVertical: 8,
    paddingHorizontal: 12,
    borderWidth: 1,
    borderRadius: 12,
  },
  message: { flexShrink: 1, minWidth: 0, fontSize: 14, lineHeight: 16 },
  pressed: { opacity: 0.5 },
});
