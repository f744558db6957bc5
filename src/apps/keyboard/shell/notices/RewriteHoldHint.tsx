import { StyleSheet, View } from "react-native";
import { IS_NARROW_SCREEN } from "../../../../foundation/platformConstants";
import { useTranslation } from "../../../../i18n/i18n";
import { Text } from "../../../../ui/controls/Text";
import { KeyboardIcon } from "../../../../ui/icons/KeyboardIcon";
import { TEXT_COLOR } from "./noticeLook";

const SIZE = IS_NARROW_SCREEN ? 16 : 20;

/** The rewrite button stands in the sentence where the language wants it. */
export function RewriteHoldHint() {
  const { t } = useTranslation();
  const [before = "", after = ""] = t("voice_rewrite__rewrite_alert__hold_hint").split("{{ICON}}");
  return (
    <Text style={styles.text}>
      {before.trimEnd()}
      <View style={styles.icon}>
        <KeyboardIcon name="rewrite" width={SIZE} height={SIZE} color={TEXT_COLOR} />
      </View>
      {after.trimStart()}
    </Text>
  );
}

const styles = StyleSheet.create({
  text: { flexShrink: 1, color: TEXT_COLOR, fontSize: 14, lineHeight: 20 },
  // On the middle of the letters: a picture in a text stands on their line.
  icon: { width: SIZE, height: SIZE, marginHorizontal: 4, transform: [{ translateY: SIZE / 4 }] },
});
