import { useEffect } from "react";
import { AppState } from "react-native";
import { actionSheet } from "../GlobalActionSheet";
import { BottomSheet } from "./BottomSheet";

const { close, host } = actionSheet;

/** Stands once in the main app's root: from then on `GlobalActionSheet` shows something. */
export function ActionSheetHost() {
  const { isOpen, config } = actionSheet.use();
  useEffect(host, []);
  useEffect(() => {
    const subscription = AppState.addEventListener("change", (state) => {
      if (state === "background") close();
    });
    return () => subscription.remove();
  }, []);
  return (
    <BottomSheet isOpen={isOpen} close={close} {...config}>
      {config?.render(actionSheet)}
    </BottomSheet>
  );
}
