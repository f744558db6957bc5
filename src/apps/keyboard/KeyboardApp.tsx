import { initialWindowMetrics, SafeAreaProvider } from "react-native-safe-area-context";
import { SCREEN_HEIGHT, SCREEN_WIDTH } from "../../foundation/screenConstants";
import { KeyboardRoot } from "./KeyboardRoot";
import { AppProvider } from "./shell/AppProvider";
import { useIsReadyToRender } from "./startup/firstRender";

/** Initial properties that the native side passes to the keyboard's root component. */
interface Props {
  isDarkMode?: boolean;
  keyboardId?: string;
  hostAppBundleId?: string;
  returnType?: number;
}

/**
 * Fallback if `initialWindowMetrics` is null. Without initial metrics, `SafeAreaProvider` renders
 * nothing until the native side has measured the window.
 */
const FALLBACK_WINDOW_METRICS = {
  frame: { x: 0, y: 0, width: SCREEN_WIDTH, height: SCREEN_HEIGHT },
  insets: { top: 0, right: 0, bottom: 0, left: 0 },
};

export function KeyboardApp({ isDarkMode, keyboardId, hostAppBundleId, returnType }: Props) {
  const isReadyToRender = useIsReadyToRender();
  const colorMode = isDarkMode ? "dark" : "light";
  return (
    <SafeAreaProvider initialMetrics={initialWindowMetrics ?? FALLBACK_WINDOW_METRICS}>
      <AppProvider
        colorMode={typeof isDarkMode === "boolean" ? colorMode : undefined}
        keyboardId={keyboardId}
        hostAppBundleId={hostAppBundleId}
        returnType={returnType}
      >
        {isReadyToRender && <KeyboardRoot />}
      </AppProvider>
    </SafeAreaProvider>
  );
}
