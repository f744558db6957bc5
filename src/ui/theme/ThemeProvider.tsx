import { type ReactNode, useMemo } from "react";
import { type StyleProp, StyleSheet, useColorScheme, View, type ViewStyle } from "react-native";
import { type ThemeVariableSets, themeConfig } from "./createTheme";
import { createThemeValue, getColorSchemeName, ThemeContext, type ThemeMode } from "./useTheme";

interface Props {
  mode?: ThemeMode;
  /** Replaces all theme variables of a colour scheme for the children. */
  config?: Partial<ThemeVariableSets>;
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
}

export function ThemeProvider({ mode = "system", config, style, children }: Props) {
  const scheme = getColorSchemeName(useColorScheme(), mode);
  const variables = useMemo(() => ({ ...themeConfig, ...config }), [config]);
  const theme = useMemo(() => createThemeValue(scheme), [scheme]);
  return (
    <ThemeContext.Provider value={theme}>
      <View style={[variables[scheme], styles.fill, style]}>{children}</View>
    </ThemeContext.Provider>
  );
}

const styles = StyleSheet.create({ fill: { flex: 1, width: "100%", height: "100%" } });
