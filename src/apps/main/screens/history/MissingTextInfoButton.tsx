import { View } from "react-native";
import { useTranslation } from "../../../../i18n/i18n";
import { Text } from "../../../../ui/controls/Text";
import { Touchable } from "../../../../ui/controls/Touchable";
import { AppIconSet } from "../../../../ui/icons/AppIconSet";
import { GlobalActionSheet } from "../../../../ui/overlays/GlobalActionSheet";

/** Non-breaking gap between the text and the info button. */
const NON_BREAKING_SPACES = "\u00A0\u00A0\u2060";

/**
 * Info button that explains why a dictation has no text. It follows the message that is displayed
 * instead of the text.
 */
export function MissingTextInfoButton({ isDismissed }: { isDismissed: boolean }) {
  const { t } = useTranslation();
  const descriptionKey = isDismissed
    ? "history__item__cancelled_description"
    : "history__item__empty_description";
  return (
    <Text>
      {NON_BREAKING_SPACES}
      <View className="h-5 w-5" style={{ transform: [{ translateY: 4 }] }}>
        <Touchable
          aria-label={t(descriptionKey)}
          hitSlop={14}
          className="h-5 w-5 items-center justify-center"
          onPress={() => GlobalActionSheet.showTitle({ title: t(descriptionKey) })}
        >
          <AppIconSet.InfoIcon size={16} className="text-typography-tertiary" />
        </Touchable>
      </View>
    </Text>
  );
}
