import { type EdgeInsets, useSafeAreaInsets } from "react-native-safe-area-context";

/** Of the keyboard's own window. */
export const useKeyboardSafeAreaInsets = (): EdgeInsets => useSafeAreaInsets();
