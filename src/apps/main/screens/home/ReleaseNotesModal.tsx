import { useIsFocused } from "@react-navigation/native";
import { useEffect, useState } from "react";
import { View } from "react-native";
import { WebPageView } from "../../../../foundation/native/WebPageView";
import { LATEST_RELEASE_NOTES_VERSION } from "../../../../foundation/releaseNotesVersions";
import { appSettingsActions } from "../../../../foundation/settings/appSettingsState";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { promiseDelay } from "../../../../foundation/tasks/promiseDelay";
import { i18n, useTranslation } from "../../../../i18n/i18n";
import { Button } from "../../../../ui/controls/button/Button";
import { ButtonText } from "../../../../ui/controls/button/ButtonText";
import { Text } from "../../../../ui/controls/Text";
import { BottomSheet } from "../../../../ui/overlays/sheet/BottomSheet";
import { RELEASE_NOTES_URL, releaseNotesService } from "../../releaseNotes/releaseNotesService";

const RELEASE_NOTES_DELAY_MS = 500;

const markReleaseNotesAsShown = () =>
  appSettingsActions.updateAppSettings((settings) => ({
    ...settings,
    releaseNotesShownVersions: {
      ...settings.releaseNotesShownVersions,
      [LATEST_RELEASE_NOTES_VERSION]: true,
    },
  }));

/**
 * Whether to show the latest release notes to the user. If they aren't relevant to the user, marks
 * them as shown.
 */
async function shouldShowReleaseNotes(): Promise<boolean> {
  if (!LATEST_RELEASE_NOTES_VERSION) return false;
  const { releaseNotesShownVersions } = await appSettingsActions.getAppSettings();
  if (releaseNotesShownVersions?.[LATEST_RELEASE_NOTES_VERSION]) return false;
  if (await releaseNotesService.shouldShowForVersion(LATEST_RELEASE_NOTES_VERSION)) return true;
  await markReleaseNotesAsShown();
  return false;
}

/**
 * Opens new release notes once after an update. Waits until the Home page is focused and not
 * covered.
 */
export function ReleaseNotesModal({ isCovered }: { isCovered: boolean }) {
  const { t } = useTranslation();
  const canOpen = useIsFocused() && !isCovered;
  const [isOpen, setIsOpen] = useState(false);
  const [hasDecided, setHasDecided] = useState(false);
  useEffect(() => {
    if (!canOpen || hasDecided) return;
    let isActive = true;
    const openReleaseNotesIfNeeded = async () => {
      await promiseDelay(RELEASE_NOTES_DELAY_MS);
      const shouldOpen = isActive && (await shouldShowReleaseNotes());
      if (!isActive) return;
      setHasDecided(true);
      setIsOpen(shouldOpen);
    };
    fireAndForget(openReleaseNotesIfNeeded());
    return () => {
      isActive = false;
    };
  }, [canOpen, hasDecided]);
  const closeReleaseNotes = () => {
    setIsOpen(false);
    fireAndForget(markReleaseNotesAsShown());
  };
  const query = `language=${i18n.language}&noHeader=1&noFooter=1&noTitle=1`;
  return (
    <BottomSheet isOpen={isOpen} onClose={closeReleaseNotes} isFullHeight containerClassName="px-0">
      <Text role="heading" className="pb-3 text-center font-semibold text-lg text-typography-main">
        {t("home__release_notes__title")}
      </Text>
      <WebPageView style={{ flex: 1 }} url={`${RELEASE_NOTES_URL}?${query}`} />
      <View className="px-4 pt-4">
        <Button className="h-12 w-full rounded-full" onPress={closeReleaseNotes}>
          <ButtonText>{t("home__release_notes__got_it_button")}</ButtonText>
        </Button>
      </View>
    </BottomSheet>
  );
}
