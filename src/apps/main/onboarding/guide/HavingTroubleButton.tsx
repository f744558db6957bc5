import { View } from "react-native";
import Svg, { Defs, LinearGradient, Rect, Stop } from "react-native-svg";
import { useTranslation } from "../../../../i18n/i18n";
import { Text } from "../../../../ui/controls/Text";
import { Touchable } from "../../../../ui/controls/Touchable";
import { lightColors } from "../../../../ui/theme/colors";

const GRADIENT_HEIGHT = 88;

/** Button that opens written instructions for the steps in the video. */
export function HavingTroubleButton({ onPress }: { onPress(): void }) {
  const { t } = useTranslation();
  return (
    <View className="items-center justify-center" style={{ height: GRADIENT_HEIGHT }}>
      <View className="absolute inset-0">
        <Svg width="100%" height={GRADIENT_HEIGHT}>
          <Defs>
            <LinearGradient id="shade" x1="0" y1="0" x2="0" y2="1">
              <Stop offset="0" stopColor={lightColors.typography.main} stopOpacity={0} />
              <Stop offset="1" stopColor={lightColors.typography.main} stopOpacity={0.75} />
            </LinearGradient>
          </Defs>
          <Rect width="100%" height={GRADIENT_HEIGHT} fill="url(#shade)" />
        </Svg>
      </View>
      <Touchable className="rounded-full bg-background-0 px-4 py-2.5" onPress={onPress}>
        <Text className="font-semibold text-sm text-typography-primary leading-sm">
          {t("permission_access__step__having_trouble")}
        </Text>
      </Touchable>
    </View>
  );
}
