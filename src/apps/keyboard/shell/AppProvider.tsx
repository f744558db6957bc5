import { type PropsWithChildren, useMemo } from "react";
import { InputContext, KeyboardContext } from "../../../keyboard-engine/host/keyboardContext";
import { ErrorBoundary } from "../../../ui/controls/ErrorBoundary";
import { createThemeValue, ThemeContext } from "../../../ui/theme/useTheme";
import { GestureInfoProvider } from "./gestureInfo";
import { SelectModeProvider } from "./selectMode";
import { SwipeInfoProvider } from "./swipeInfo";
import { type KeyboardHostOptions, useKeyboardHost } from "./useKeyboardHost";

type Props = PropsWithChildren<Partial<KeyboardHostOptions>>;

/**
 * Provides the host app, the text field and the theme as React contexts. Mounts its children each
 * time the keyboard appears, and unmounts them when it hides.
 */
export function AppProvider(props: Props) {
  const { colorMode, keyboardId = "", hostAppBundleId = "", returnType = 0, children } = props;
  const host = useKeyboardHost({ colorMode, keyboardId, hostAppBundleId, returnType });
  const theme = useMemo(() => createThemeValue(host.colorMode), [host.colorMode]);
  return (
    <KeyboardContext value={host.keyboard}>
      <InputContext value={host.input}>
        <ThemeContext value={theme}>
          {host.showId > 0 && (
            <ErrorBoundary key={host.showId}>
              <GestureInfoProvider>
                <SwipeInfoProvider>
                  <SelectModeProvider>{children}</SelectModeProvider>
                </SwipeInfoProvider>
              </GestureInfoProvider>
            </ErrorBoundary>
          )}
        </ThemeContext>
      </InputContext>
    </KeyboardContext>
  );
}
