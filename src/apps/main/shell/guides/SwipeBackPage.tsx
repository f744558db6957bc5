import { Image } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import guideImage from "../../../../assets/images/swipe_back.webp";
import { SCREEN_HEIGHT } from "../../../../foundation/screenConstants";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { useTranslation } from "../../../../i18n/i18n";
import { voiceRecorderService } from "../../../../services/voice/voiceRecorderService";
import { Text } from "../../../../ui/controls/Text";
import { Touchable } from "../../../../ui/controls/Touchable";
import { AppIconSet } from "../../../../ui/icons/AppIconSet";
import { PageContainer } from "../../../../ui/page/PageContainer";
import { PAGE_HEADER_HEIGHT, PageHeader } from "../../../../ui/page/PageHeader";
import { PageTitle } from "../../../../ui/page/PageTitle";
import { resetNavigation } from "../navigation/resetNavigation";
import { useResetNavigationOnBackground } from "./useResetNavigationOnBackground";

/** Total height of the text above and below the image. */
const TOTAL_TEXT_HEIGHT = 148 + 216 + 24;

/**
 * Tells iOS users how to swipe back to the app that they were typing in. If the keyboard has
 * requested a recording, it continues in the background.
 */
export function SwipeBackPage() {
  const { t } = useTranslation();
  const { top, bottom } = useSafeAreaInsets();
  useResetNavigationOnBackground();
  const handleClose = () => {
    fireAndForget(voiceRecorderService.cancelRecording());
    resetNavigation();
  };
  const availableHeight = SCREEN_HEIGHT - top - bottom - PAGE_HEADER_HEIGHT - TOTAL_TEXT_HEIGHT;
  return (
    <PageContainer className="bg-background-50">
      <PageHeader
        className="bg-transparent"
        rightNode={
          <Touchable
            aria-label={t("common__close")}
            className="h-10 w-10 items-end justify-center"
            onPress={handleClose}
          >
            <AppIconSet.CloseIcon size="md" className="text-typography-primary" />
          </Touchable>
        }
      />
      <PageTitle className="p-6 text-center font-bold text-2xl text-typography-primary leading-2xl">
        {t("swipe_back__title")}
      </PageTitle>
      <Image
        source={guideImage}
        resizeMode="contain"
        style={{ width: "100%", height: Math.max(availableHeight, 0.3 * SCREEN_HEIGHT) }}
      />
      <Text className="p-6 text-center text-md text-typography-secondary leading-xl">
        {t("swipe_back__description")}
      </Text>
    </PageContainer>
  );
}
