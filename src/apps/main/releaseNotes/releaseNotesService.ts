import { TALVORAN_WWW_HOST } from "../../../foundation/configConstants";
import { LocaleModule } from "../../../foundation/native/LocaleModule";
import { PLATFORM } from "../../../foundation/platformConstants";
import { getEffectiveInterfaceLocale } from "../../../i18n/interfaceLanguageChoice";
import { keyboardSettingsService } from "../../../input-methods/settings/keyboardSettingsService";

export const RELEASE_NOTES_URL = `${TALVORAN_WWW_HOST}/help/release-notes/${PLATFORM}`;

/** Decides which users see the release notes of a version. */
export class ReleaseNotesService {
  readonly predicates: Partial<Record<string, () => Promise<boolean>>> = {
    "1.6.0": isJapaneseRelevantUser,
  };

  async shouldShowForVersion(version: string): Promise<boolean> {
    try {
      return (await this.predicates[version]?.()) ?? true;
    } catch {
      return true;
    }
  }
}

/**
 * Whether the user probably reads or writes Japanese. Checks the app's language, the keyboards and
 * the system languages.
 */
async function isJapaneseRelevantUser(): Promise<boolean> {
  const checks = [
    async () => (await getEffectiveInterfaceLocale()).startsWith("ja"),
    async () => {
      const { enabled_keyboards } = await keyboardSettingsService.getLatestSnapshot();
      return enabled_keyboards.some(
        (keyboard) =>
          keyboard.type === "ime" &&
          (keyboard.language === "ja" || keyboard.locale.startsWith("ja")),
      );
    },
    async () => (await LocaleModule.getLocales()).some(({ languageCode }) => languageCode === "ja"),
  ];
  for (const check of checks) if (await check().catch(() => false)) return true;
  return false;
}

export const releaseNotesService = new ReleaseNotesService();
