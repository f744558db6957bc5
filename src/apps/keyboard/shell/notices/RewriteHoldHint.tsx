import { type StyleProp, StyleSheet, type TextStyle } from "react-native";
import { IS_NARROW_SCREEN } from "../../../../foundation/platformConstants";
import { useTranslation } from "../../../../i18n/i18n";
import { PictureSentence } from "../PictureSentence";

interface Props {
  imageSize?: number;
  style?: StyleProp<TextStyle>;
}

const SIZE = IS_NARROW_SCREEN ? 16 : 20;

/** For somebody who held the rewrite button. */
export function RewriteHoldHint({ imageSize = SIZE, style = styles.text }: Props) {
  const { t } = useTranslation();
  return (
    <PictureSentence
      text={t("voice_rewrite__rewrite_alert__hold_hint")}
      picture="rewrite"
      imageSize={imageSize}
      style={style}
    />
  );
}

const styles = StyleSheet.create({
  text: { flexShrink: 1, fontSize: 14, lineHeight: 20 },
});
