import { StyleSheet } from "react-native";
import { useTranslation } from "../../../../i18n/i18n";
import { useGestureInfoState } from "../../shell/gestureInfo";
import { TextOnDark } from "../../shell/TextOnDark";
import { TipBubble } from "../TipBubble";

/** How far the tip goes to the right of the middle, over the arc that it is about. */
const RIGHT_EXTENT = 140;

/** Points a newcomer to the arc that the onboarding is about; only the translation has a tip. */
export function SelectModeTip({ type }: { type: string }) {
  const { t } = useTranslation();
  const width = useGestureInfoState((state) => state.containerWidth);
  if (type !== "translate") return null;
  return (
    <TipBubble
      pointerDirection="down"
      style={[styles.tip, { maxWidth: 0.8 * width, right: width / 2 - RIGHT_EXTENT }]}
      bubbleStyle={styles.bubble}
      pointerStyle={styles.pointer}
    >
      {/* A second line would lie over the arc's name. */}
      <TextOnDark numberOfLines={1} adjustsFontSizeToFit style={styles.text}>
        {t("voice_dictation__select_mode__swipe_translate")}
      </TextOnDark>
    </TipBubble>
  );
}

const styles = StyleSheet.create({
  tip: { position: "absolute", top: -11 },
  // Its pointer reaches the arc and leaves the arc's own name free.
  bubble: { paddingVertical: 8, paddingHorizontal: 12 },
  pointer: { alignSelf: "flex-end", marginRight: 26 },
  text: { fontSize: 16, lineHeight: 22 },
});
