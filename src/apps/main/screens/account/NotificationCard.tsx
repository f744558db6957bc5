import { View } from "react-native";
import { useTranslation } from "../../../../i18n/i18n";
import { Button } from "../../../../ui/controls/button/Button";
import { ButtonText } from "../../../../ui/controls/button/ButtonText";
import { Text } from "../../../../ui/controls/Text";
import { runWithErrorToast } from "../../../../ui/overlays/runWithErrorToast";
import {
  permissionInfoActions,
  REQUIRES_NOTIFICATION_PERMISSION,
} from "../../onboarding/permissions/permissionInfoActions";
import { usePermissionInfoState } from "../../onboarding/permissions/permissionInfoState";

/** Card that tells the user that notifications are disabled, with a button to enable them. */
export function NotificationCard() {
  const { t } = useTranslation();
  const status = usePermissionInfoState((state) => state.notificationStatus);
  const { requestNotifications, openNotificationSettings } = permissionInfoActions;
  const enableNotifications = () =>
    status === "denied" && REQUIRES_NOTIFICATION_PERMISSION
      ? requestNotifications()
      : openNotificationSettings();
  return (
    <View className="flex-row gap-3 rounded-2xl border border-outline-secondary p-4">
      <View className="mt-2.5 h-2 w-2 rounded-full bg-error-main" />
      <View className="flex-1 gap-1">
        <View className="flex-row items-center gap-1">
          <View className="min-w-0 flex-1 flex-row flex-wrap gap-x-1">
            <Text
              numberOfLines={1}
              adjustsFontSizeToFit
              className="font-semibold text-md text-typography-main"
            >
              {t("account__notification__title")}
            </Text>
            <Text className="text-md text-typography-main">
              {t("account__notification__status_off")}
            </Text>
          </View>
          <Button
            className="h-7 max-w-[45%] rounded-full bg-outline-main px-3"
            onPress={() => runWithErrorToast(enableNotifications())}
          >
            <ButtonText
              numberOfLines={1}
              adjustsFontSizeToFit
              className="text-sm text-typography-main"
            >
              {t("account__settings")}
            </ButtonText>
          </Button>
        </View>
        <Text className="text-sm text-typography-tertiary">
          {t("account__notification__description")}
        </Text>
      </View>
    </View>
  );
}
