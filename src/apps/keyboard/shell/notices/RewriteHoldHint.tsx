import { type StyleProp, StyleSheet, type TextStyle } from "react-native";
import { IS_NARROW_SCREEN } from "../../../../foundation/platformConstants";
import { useTranslation } from "../../../../i18n/i18n";
import { TextWithIcon } from "../TextWithIcon";

interface Props {
  iconSize?: number;
  style?: StyleProp<TextStyle>;
}

const DEFAULT_ICON_SIZE = IS_NARROW_SCREEN ? 16 : 20;

/** Hint for users who long-press the rewrite button. It tells them to tap the button instead. */
export function RewriteHoldHint({ iconSize = DEFAULT_ICON_SIZE, style = styles.text }: Props) {
  const { t } = useTranslation();
  return (
    <TextWithIcon
      text={t("voice_rewrite__rewrite_alert__hold_hint")}
      iconName="rewrite"
      iconSize={iconSize}
      style={style}
    />
  );
}

const styles = StyleSheet.create({
  text: { flexShrink: 1, fontSize: 14, lineHeight: 20 },
});
