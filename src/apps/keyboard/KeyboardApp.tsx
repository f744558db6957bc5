import { SafeAreaProvider } from "react-native-safe-area-context";
import { KeyboardRoot } from "./KeyboardRoot";
import { AppProvider } from "./shell/AppProvider";

/** Given by the phone when it makes the keyboard's view. */
interface Props {
  isDarkMode?: boolean;
  keyboardId?: string;
  hostAppBundleId?: string;
  returnType?: number;
}

export function KeyboardApp({ isDarkMode, keyboardId, hostAppBundleId, returnType }: Props) {
  const colorMode = isDarkMode ? "dark" : "light";
  return (
    <SafeAreaProvider>
      <AppProvider
        colorMode={typeof isDarkMode === "boolean" ? colorMode : undefined}
        keyboardId={keyboardId}
        hostAppBundleId={hostAppBundleId}
        returnType={returnType}
      >
        <KeyboardRoot />
      </AppProvider>
    </SafeAreaProvider>
  );
}
