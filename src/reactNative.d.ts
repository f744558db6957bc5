import "react-native";

declare module "react-native" {
  interface ViewProps {
    /** A press without a finger, as Android reports it for a focusable view. */
    onClick?(): void;
  }
}
