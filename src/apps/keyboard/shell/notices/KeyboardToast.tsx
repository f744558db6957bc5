import type { ReactElement } from "react";
import { Pressable, type StyleProp, StyleSheet, View, type ViewStyle } from "react-native";
import { Text } from "../../../../ui/controls/Text";
import { KeyboardIcon } from "../../../../ui/icons/KeyboardIcon";
import { useTheme } from "../../../../ui/theme/useTheme";
import { iconProps, QUIET_COLOR, TEXT_COLOR } from "./noticeLook";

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
  const { isDarkMode } = useTheme();
  const box = (
    <View role="alert" style={[styles.box, isDarkMode && styles.darkBox]}>
      {icon}
      {typeof message === "object" ? message : <Text style={styles.message}>{message}</Text>}
      {extra}
      {closable && (
        <Pressable
          role="button"
          testID="close-notice"
          hitSlop={12}
          onPress={onClose}
          style={({ pressed }) => pressed && styles.pressed}
        >
          <KeyboardIcon {...iconProps("close", QUIET_COLOR)} />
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
    borderColor: "rgba(119, 119, 119, 0.3)",
    borderRadius: 12,
    backgroundColor: "rgba(29, 26, 26, 1)",
    boxShadow: "0 4px 12px rgba(0, 0, 0, 0.2)",
  },
  darkBox: {
    borderColor: "rgba(119, 119, 119, 0.25)",
    backgroundColor: "rgba(60, 59, 59, 1)",
  },
  message: { flexShrink: 1, color: TEXT_COLOR, fontSize: 14, lineHeight: 16 },
  pressed: { opacity: 0.5 },
});
