import { useEffect, useState } from "react";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import {
  changeInterfaceLanguageTag,
  getInterfaceLanguages,
  getStorageInterfaceLanguageTags,
} from "../../../../i18n/interfaceLanguageChoice";
import type { InterfaceLanguageInfo } from "../../../../i18n/interfaceLanguages";
import { userInfoActions } from "../../../../services/account/userInfoState";
import { dynamicIslandService } from "../../../../services/audio/dynamicIsland/dynamicIslandService";
import { LanguagePage } from "./LanguagePage";

export function InterfaceLanguagePage() {
  const [languages, setLanguages] = useState<InterfaceLanguageInfo[]>([]);
  const [selectedTag, setSelectedTag] = useState<string>();
  useEffect(() => {
    const loadLanguages = async () => {
      const tags = await getStorageInterfaceLanguageTags();
      setLanguages(await getInterfaceLanguages(tags));
      setSelectedTag(tags[0]);
    };
    fireAndForget(loadLanguages());
  }, []);
  const selectLanguage = async ({ tag }: InterfaceLanguageInfo) => {
    setSelectedTag(tag);
    await changeInterfaceLanguageTag(tag);
    await userInfoActions.updateInterfaceLocale(tag);
    fireAndForget(dynamicIslandService.update());
  };
  return (
    <LanguagePage
      titleKey="interface_language__title"
      languages={languages}
      value={selectedTag}
      onSelect={selectLanguage}
    />
  );
}
