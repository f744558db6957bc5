import { type EdgeInsets, useSafeAreaInsets } from "react-native-safe-area-context";

/** Returns the safe area insets of the keyboard's window. */
export const useKeyboardSafeAreaInsets = (): EdgeInsets => useSafeAreaInsets();
