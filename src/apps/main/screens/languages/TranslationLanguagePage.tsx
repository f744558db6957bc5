import { useEffect, useState } from "react";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import {
  getTranslationLanguages,
  type TranslationLanguageInfo,
} from "../../../../i18n/translationLanguages";
import { userInfoActions, useUserInfoState } from "../../../../services/account/userInfoState";
import { useLatestRef } from "../../../../ui/hooks/useLatestRef";
import { LanguagePage } from "./LanguagePage";

export function TranslationLanguagePage() {
  const [languages, setLanguages] = useState<TranslationLanguageInfo[]>([]);
  const targetCode = useUserInfoState((user) => user.translation_settings?.target_languages?.[0]);
  const latestTargetCode = useLatestRef(targetCode);
  useEffect(() => {
    const loadLanguages = async () => {
      const allLanguages = await getTranslationLanguages();
      const isTargetLanguage = ({ code }: TranslationLanguageInfo) =>
        code === latestTargetCode.current;
      setLanguages([
        ...allLanguages.filter(isTargetLanguage),
        ...allLanguages.filter((language) => !isTargetLanguage(language)),
      ]);
    };
    fireAndForget(loadLanguages());
  }, [latestTargetCode]);
  return (
    <LanguagePage
      titleKey="translation_language__title"
      languages={languages}
      value={targetCode}
      onSelect={({ code }) => userInfoActions.updateTranslationLanguage(code)}
    />
  );
}
