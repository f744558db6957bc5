import { useIsFocused } from "@react-navigation/native";
import { useCallback, useEffect, useState } from "react";
import { AppState, View } from "react-native";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { useTranslation } from "../../../../i18n/i18n";
import { Button } from "../../../../ui/controls/button/Button";
import { ButtonText } from "../../../../ui/controls/button/ButtonText";
import { Text } from "../../../../ui/controls/Text";
import { Touchable } from "../../../../ui/controls/Touchable";
import { AppIconSet } from "../../../../ui/icons/AppIconSet";
import { copyText } from "../../../../ui/overlays/copyText";
import { GlobalActionSheet } from "../../../../ui/overlays/GlobalActionSheet";
import { GlobalToast } from "../../../../ui/overlays/GlobalToast";
import { runWithErrorToast } from "../../../../ui/overlays/runWithErrorToast";
import { DESKTOP_APP_DOWNLOAD_URL, desktopAppBannerService } from "./desktopAppBannerService";

const COPY_TOAST_OPTIONS = { id: "desktop-app-banner-link-copy" };

/** Recommends the desktop app, with a button that copies the download link. */
export function DesktopAppBanner() {
  const { t } = useTranslation();
  const { isVisible, dismiss } = useBannerVisibility();
  if (!isVisible) return null;

  const copyDownloadLink = async () => {
    if (GlobalToast.isActive(COPY_TOAST_OPTIONS.id)) return;
    try {
      await copyText(
        DESKTOP_APP_DOWNLOAD_URL,
        COPY_TOAST_OPTIONS.id,
        "home__desktop_banner__copy_success",
      );
    } catch {
      GlobalToast.error(t("home__desktop_banner__copy_failed"), COPY_TOAST_OPTIONS);
    }
  };
  return (
    <View className="overflow-hidden rounded-2xl bg-background-50 p-5">
      <View className="absolute -right-4 -bottom-4 flex-row opacity-10">
        <AppIconSet.AppleIcon size={56} className="text-typography-main" />
        <AppIconSet.WindowsIcon size={56} className="text-typography-main" />
      </View>
      <View className="max-w-[74%] items-start gap-4">
        <Text className="font-semibold text-lg text-typography-main leading-lg">
          {t("home__desktop_banner__title")}
        </Text>
        <Button
          hitSlop={6}
          className="h-auto min-h-9 rounded-full px-4 py-2"
          onPress={() => fireAndForget(copyDownloadLink())}
        >
          <ButtonText numberOfLines={3} className="text-sm">
            {t("home__desktop_banner__copy_button")}
          </ButtonText>
        </Button>
      </View>
      <Touchable
        aria-label={t("common__close")}
        hitSlop={12}
        className="absolute top-3 right-3 h-6 w-6 items-center justify-center rounded-full bg-background-200"
        onPress={() =>
          GlobalActionSheet.show({ render: () => <DismissBannerMenu onDismiss={dismiss} /> })
        }
      >
        <AppIconSet.CloseIcon size={12} className="text-typography-secondary" />
      </Touchable>
    </View>
  );
}

/**
 * Returns whether to show the banner, and a function to dismiss it. Checks this again whenever the
 * user returns to the Home page or to the app.
 */
function useBannerVisibility() {
  const [isVisible, setIsVisible] = useState(false);
  const isFocused = useIsFocused();
  const updateVisibility = useCallback(
    () => fireAndForget(desktopAppBannerService.shouldShowBanner().then(setIsVisible)),
    [],
  );
  useEffect(() => {
    if (isFocused) updateVisibility();
  }, [isFocused, updateVisibility]);
  useEffect(() => {
    const subscription = AppState.addEventListener("change", (state) => {
      if (state === "active") updateVisibility();
    });
    return () => subscription.remove();
  }, [updateVisibility]);
  const dismiss = (savePromise: Promise<void>) =>
    runWithErrorToast(savePromise.then(() => setIsVisible(false)));
  return { isVisible, dismiss };
}

function DismissBannerMenu({ onDismiss }: { onDismiss(savePromise: Promise<void>): void }) {
  const { t } = useTranslation();
  const createDismissHandler = (saveChoice: () => Promise<void>) => () => {
    GlobalActionSheet.close();
    onDismiss(saveChoice());
  };
  return (
    <View className="gap-2 pt-2">
      <Text className="pb-4 text-center font-bold text-lg text-typography-main">
        {t("home__desktop_banner__dismiss_actionsheet_title")}
      </Text>
      <Button
        className="h-12 w-full rounded-full"
        onPress={createDismissHandler(() => desktopAppBannerService.onRemindLater())}
      >
        <ButtonText>{t("home__desktop_banner__dismiss_actionsheet_remind_later")}</ButtonText>
      </Button>
      <Touchable
        className="h-12 w-full items-center justify-center"
        onPress={createDismissHandler(() => desktopAppBannerService.onNeverShow())}
      >
        <Text className="text-md text-typography-secondary">
          {t("home__desktop_banner__dismiss_actionsheet_never_show")}
        </Text>
      </Touchable>
    </View>
  );
}
