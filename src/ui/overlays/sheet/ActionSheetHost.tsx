import { useEffect } from "react";
import { AppState } from "react-native";
import { actionSheetStore } from "../GlobalActionSheet";
import { BottomSheet } from "./BottomSheet";

const { close, registerHost } = actionSheetStore;

/**
 * Renders the sheets of `GlobalActionSheet`, which does nothing without this component. Belongs in
 * the main app's root.
 */
export function ActionSheetHost() {
  const { isOpen, config } = actionSheetStore.useOverlayState();
  useEffect(registerHost, []);
  useEffect(() => {
    const subscription = AppState.addEventListener("change", (state) => {
      if (state === "background") close();
    });
    return () => subscription.remove();
  }, []);
  return (
    <BottomSheet isOpen={isOpen} onClose={close} {...config}>
      {config?.render(actionSheetStore)}
    </BottomSheet>
  );
}
