import { StyleSheet, View } from "react-native";
import Svg from "react-native-svg";
import { VoiceSessionModeEnum } from "../../../../foundation/native/stored/voiceEnums";
import { useTranslation } from "../../../../i18n/i18n";
import { Text } from "../../../../ui/controls/Text";
import { useKeyboardColors } from "../../keyboardColors";
import { useGestureInfoState } from "../../shell/gestureInfo";
import { useSelectModeContext } from "../../shell/selectMode";
import { CurvedText } from "./CurvedText";
import { CENTER_GAP, type Curve, insetCurve, type KeyboardHalf } from "./curves";
import { useTextWidth } from "./useTextWidth";

/** Baseline of the hint. It runs just outside the arcs. */
const HINT_CURVE: Curve = insetCurve({ x: 0, y: 0, width: 664, height: 682 }, 10);
const HINT_HEIGHT = 200;
const FONT_SIZE = 14;

/**
 * Hint that explains what the user can do next. The text runs along the selected arc. If no mode is
 * selected, it is in the middle.
 */
export function SelectModeHint() {
  const { sessionMode } = useSelectModeContext();
  const { secondaryText: color } = useKeyboardColors();
  const { t } = useTranslation();
  if (!sessionMode) {
    return (
      <Text style={[styles.line, { color }]}>
        {t("voice_dictation__select_mode__swipe_up_to_choose")}
      </Text>
    );
  }
  const side = sessionMode === VoiceSessionModeEnum.TRANSLATION ? 1 : -1;
  return (
    <CurvedHint side={side} color={color}>
      {t("voice_dictation__select_mode__release_to_start")}
    </CurvedHint>
  );
}

function CurvedHint({
  side,
  color,
  children,
}: {
  side: KeyboardHalf;
  color: string;
  children: string;
}) {
  const width = useGestureInfoState((state) => state.containerWidth) / 2 - CENTER_GAP;
  const [textWidth, measuringView] = useTextWidth(children, FONT_SIZE);
  return (
    <View pointerEvents="none" style={[styles.curve, side === -1 ? styles.left : styles.right]}>
      {measuringView}
      <Svg
        width={width}
        height={HINT_HEIGHT}
        viewBox={`${side === -1 ? -width : 0} 0 ${width} ${HINT_HEIGHT}`}
      >
        <CurvedText
          side={side}
          curve={HINT_CURVE}
          availableWidth={width}
          fontSize={FONT_SIZE}
          textWidth={textWidth}
          color={color}
        >
          {children}
        </CurvedText>
      </Svg>
    </View>
  );
}

const styles = StyleSheet.create({
  line: { fontSize: 14, lineHeight: 16, textAlign: "center" },
  curve: { position: "absolute", top: 0 },
  left: { left: 0 },
  right: { right: 0 },
});
