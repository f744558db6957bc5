import { StyleSheet } from "react-native";
import { IS_SAMSUNG_DEVICE } from "../../../../foundation/platformConstants";
import { BlurView } from "./BlurView";
import { useKeyboardSafeAreaInsets } from "./useKeyboardSafeAreaInsets";

/**
 * Blurs the voice page to highlight a tooltip and its button. Both must be rendered after this
 * component, so that they aren't blurred.
 */
export function SpotlightBlur({ top = 0 }: { top?: number }) {
  const { bottom } = useKeyboardSafeAreaInsets();
  return (
    <BlurView
      blurStyle="plain"
      blurIntensity={20}
      darkenIntensity={0.06}
      style={[StyleSheet.absoluteFill, { top, bottom: -getBottomExtension(bottom) }]}
    />
  );
}

/** Returns how far the blur extends beyond the page, towards the keyboard's lower edge. */
export function getBottomExtension(bottomInset: number, isSamsung = IS_SAMSUNG_DEVICE): number {
  return bottomInset === 0 ? 16 : Math.round(bottomInset * (isSamsung ? 0.3 : 0.35));
}
