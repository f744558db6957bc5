import { Animated, StyleSheet } from "react-native";
import { useTranslation } from "../../i18n/i18n";
import { Touchable, type TouchableProps } from "../controls/Touchable";

interface Props extends TouchableProps {
  progress: Animated.Value;
  /** How much of the app it hides. */
  darkness?: number;
}

/** Darkens the app behind an overlay. */
export function Backdrop({ progress, darkness = 0.4, ...props }: Props) {
  const { t } = useTranslation();
  return (
    <Animated.View
      style={[
        StyleSheet.absoluteFill,
        { opacity: progress.interpolate({ inputRange: [0, 1], outputRange: [0, darkness] }) },
      ]}
    >
      <Touchable
        testID="backdrop"
        aria-label={t("common__close")}
        aria-hidden={props.disabled || !props.onPress}
        activeOpacity={1}
        className="flex-1 bg-primary-main"
        {...props}
      />
    </Animated.View>
  );
}
