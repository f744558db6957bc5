import { ActivityIndicator, type ActivityIndicatorProps } from "react-native";
import { darkColors, lightColors } from "../../theme/colors";
import { useTheme } from "../../theme/useTheme";
import { useButtonAppearance } from "./buttonAppearance";

/** Spinner for a button whose request is in progress. */
export function ButtonSpinner(props: ActivityIndicatorProps) {
  const { variant, action } = useButtonAppearance();
  const { background, typography } = useTheme().isDarkMode ? darkColors : lightColors;
  const isOnDarkFill = variant === "solid" && action !== "secondary";
  return <ActivityIndicator color={(isOnDarkFill ? background : typography).main} {...props} />;
}
