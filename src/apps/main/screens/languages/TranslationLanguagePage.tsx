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
  const target = useUserInfoState((user) => user.translation_settings?.target_languages?.[0]);
  const latest = useLatestRef(target);
  useEffect(() => {
    const load = async () => {
      const all = await getTranslationLanguages();
      const isTarget = ({ code }: TranslationLanguageInfo) => code === latest.current;
      setLanguages([...all.filter(isTarget), ...all.filter((each) => !isTarget(each))]);
    };
    fireAndForget(load());
  }, [latest]);
  return (
    <LanguagePage
      title="translation_language__title"
      languages={languages}
      value={target}
      choose={({ code }) => userInfoActions.updateTranslationLanguage(code)}
    />
  );
}
