import "react-native";

declare module "react-native" {
  interface ViewProps {
    /**
     * Called when the user presses a focusable view with a screen reader or a hardware keyboard.
     * Exists only on Android. React Native's types don't declare it.
     */
    onClick?(): void;
  }
}
