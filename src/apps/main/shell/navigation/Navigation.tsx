import { DefaultTheme, NavigationContainer } from "@react-navigation/native";
import { createStackNavigator } from "@react-navigation/stack";
import type { ReactNode } from "react";
import { useAccessibilityState } from "../../../../foundation/state/accessibilityState";
import { lightColors } from "../../../../ui/theme/colors";
import { navigationRef } from "./navigationRef";
import { RootPageLayout } from "./RootPageLayout";
import type { RootRouteName, RootStackParams } from "./RootStackParams";
import { rootRoutes } from "./rootRoutes";

const Stack = createStackNavigator<RootStackParams>();

const navigationTheme = {
  ...DefaultTheme,
  colors: { ...DefaultTheme.colors, background: lightColors.background.main },
};

/** The root stack navigator. `children` are rendered before the first screen. */
export function Navigation({ children }: { children: ReactNode }) {
  const isMotionReduced = useAccessibilityState((state) => state.isMotionReduced);
  return (
    <NavigationContainer ref={navigationRef} theme={navigationTheme}>
      {children}
      <Stack.Navigator
        initialRouteName="Init"
        screenOptions={{ headerShown: false }}
        screenLayout={({ children }) => <RootPageLayout>{children}</RootPageLayout>}
      >
        {(Object.keys(rootRoutes) as RootRouteName[]).map((name) => {
          const { component, options } = rootRoutes[name];
          return (
            <Stack.Screen
              key={name}
              name={name}
              component={component}
              options={isMotionReduced ? { ...options, animation: "none" } : options}
            />
          );
        })}
      </Stack.Navigator>
    </NavigationContainer>
  );
}
