import { useId } from "react";
import { View } from "react-native";
import Svg, { Defs, LinearGradient, Rect, Stop } from "react-native-svg";
import { lightColors } from "../theme/colors";

/** Fills its parent, from nothing to the page's white: the content under it fades away. */
export function ContentFade() {
  const id = useId();
  return (
    // One point further down: a list that ends between two pixels would look out under it.
    <View pointerEvents="none" className="absolute inset-0 -bottom-px">
      <Svg width="100%" height="100%">
        <Defs>
          <LinearGradient id={id} x1="0" y1="0" x2="0" y2="1">
            <Stop offset="0" stopColor={lightColors.background.main} stopOpacity="0" />
            <Stop offset="0.4" stopColor={lightColors.background.main} stopOpacity="0.8" />
            <Stop offset="0.8" stopColor={lightColors.background.main} stopOpacity="1" />
          </LinearGradient>
        </Defs>
        <Rect width="100%" height="100%" fill={`url(#${id})`} />
      </Svg>
    </View>
  );
}
