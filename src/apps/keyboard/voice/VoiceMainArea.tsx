import { memo } from "react";
import { Animated, StyleSheet } from "react-native";
import { GLOBAL_HEADER_HEIGHT, GLOBAL_HEADER_TOP } from "../shell/header/headerLayout";
import { useSelectModeContext } from "../shell/selectMode";
import { VoiceFooter } from "./footer/VoiceFooter";
import { VoicePanel } from "./panel/VoicePanel";
import { SelectModePanel } from "./selectMode/SelectModePanel";

/** Controls for dictating. They fade out while the user selects a mode. */
export const VoiceMainArea = memo(function VoiceMainArea() {
  const { isShow, coveredOpacityAnim: opacity } = useSelectModeContext();
  return (
    <>
      {/* The controls stay mounted while they are invisible, because the touch that selects a mode
          began on the voice button. */}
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
  // The panel extends into the header's row, where it displays the target language.
  area: { top: GLOBAL_HEADER_TOP + GLOBAL_HEADER_HEIGHT - 48 },
});
