import { memo } from "react";
import { Animated, StyleSheet } from "react-native";
import { GLOBAL_HEADER_HEIGHT, GLOBAL_HEADER_TOP } from "../shell/header/headerLayout";
import { useSelectModeContext } from "../shell/selectMode";
import { VoiceFooter } from "./footer/VoiceFooter";
import { VoicePanel } from "./panel/VoicePanel";
import { SelectModePanel } from "./selectMode/SelectModePanel";

/** Everything for a dictation; it gives way while the kind of dictation is chosen. */
export const VoiceMainArea = memo(function VoiceMainArea() {
  const { isShow, coveredOpacityAnim: opacity } = useSelectModeContext();
  return (
    <>
      {/* It stays while it is unseen: the finger that chooses went down on the button in it. */}
      <Animated.View
        pointerEvents="box-none"
        style={[StyleSheet.absoluteFill, styles.area, { opacity }]}
      >
        <VoiceFooter />
        <VoicePanel />
      </Animated.View>
      {isShow && <SelectModePanel />}
    </>
  );
});

const styles = StyleSheet.create({
  // The panel reaches into the header's row, where a badge has its place.
  area: { top: GLOBAL_HEADER_TOP + GLOBAL_HEADER_HEIGHT - 48 },
});
