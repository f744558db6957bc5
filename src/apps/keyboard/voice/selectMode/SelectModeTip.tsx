import { StyleSheet } from "react-native";
import { useTranslation } from "../../../../i18n/i18n";
import { useGestureInfoState } from "../../shell/gestureInfo";
import { TextOnDark } from "../../shell/TextOnDark";
import { TipBubble } from "../TipBubble";

/**
 * How far the tooltip extends to the right of the keyboard's centre, towards the arc that it
 * explains.
 */
const TIP_RIGHT_EXTENT = 140;

/** Onboarding tooltip that points to the arc for translations. The arc for dictations has none. */
export function SelectModeTip({ type }: { type: string }) {
  const { t } = useTranslation();
  const width = useGestureInfoState((state) => state.containerWidth);
  if (type !== "translate") return null;
  return (
    <TipBubble
      pointerDirection="down"
      style={[styles.tip, { maxWidth: 0.8 * width, right: width / 2 - TIP_RIGHT_EXTENT }]}
      bubbleStyle={styles.bubble}
      pointerStyle={styles.pointer}
    >
      {/* A second line would cover the label of the arc. */}
      <TextOnDark numberOfLines={1} adjustsFontSizeToFit style={styles.text}>
        {t("voice_dictation__select_mode__swipe_translate")}
      </TextOnDark>
    </TipBubble>
  );
}

const styles = StyleSheet.create({
  tip: { position: "absolute", top: -11 },
  // The small padding keeps the tooltip from covering the arc's label, while its arrow still
  // reaches the arc.
  bubble: { paddingVertical: 8, paddingHorizontal: 12 },
  pointer: { alignSelf: "flex-end", marginRight: 26 },
  text: { fontSize: 16, lineHeight: 22 },
});
