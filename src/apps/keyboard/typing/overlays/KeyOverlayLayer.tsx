import { StyleSheet, View } from "react-native";
import { useInputMethodInfoState } from "../inputMethodInfo";
import { FlickPreview } from "./FlickPreview";
import type { KeyOverlay } from "./KeyOverlay";
import { KeyPreviewPopup } from "./KeyPreviewPopup";
import { LongPressMenu } from "./LongPressMenu";
import { QuickSwipeFlickPreview } from "./QuickSwipeFlickPreview";

/** Displays the current popup on top of the keys. This layer ignores touches. */
export function KeyOverlayLayer() {
  const overlay = useInputMethodInfoState((state) => state.overlay);
  return (
    <View pointerEvents="none" style={StyleSheet.absoluteFill}>
      {overlay && renderOverlay(overlay)}
    </View>
  );
}

function renderOverlay({ cell, ...overlay }: KeyOverlay) {
  switch (overlay.type) {
    case "preview":
      return <KeyPreviewPopup keyLayout={cell.layout} inputKey={overlay.inputKey} />;
    case "menu":
      return <LongPressMenu keyLayout={cell.layout} {...overlay} />;
    case "flick":
      return <FlickPreview cell={cell} {...overlay} />;
    case "quickSwipe":
      return <QuickSwipeFlickPreview keyLayout={cell.layout} {...overlay} />;
  }
}
