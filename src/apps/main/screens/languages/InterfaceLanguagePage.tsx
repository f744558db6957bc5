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

/** Follows the phone's own language; no row has this tag. */
const FOLLOWS_PHONE = "locale";

export function InterfaceLanguagePage() {
  const [languages, setLanguages] = useState<InterfaceLanguageInfo[]>([]);
  const [chosen, setChosen] = useState(FOLLOWS_PHONE);
  useEffect(() => {
    const load = async () => {
      const tags = await getStorageInterfaceLanguageTags();
      setLanguages(await getInterfaceLanguages(tags));
      if (tags[0]) setChosen(tags[0]);
    };
    fireAndForget(load());
  }, []);
  const choose = async ({ tag }: InterfaceLanguageInfo) => {
    setChosen(tag);
    await changeInterfaceLanguageTag(tag);
    await userInfoActions.updateInterfaceLocale(tag);
    fireAndForget(dynamicIslandService.update());
  };
  return (
    <LanguagePage
      title="interface_language__title"
      languages={languages}
      value={chosen}
      choose={choose}
    />
  );
}
