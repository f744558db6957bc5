import { useFocusEffect } from "@react-navigation/native";
import { useCallback, useState } from "react";
import { View } from "react-native";
import type { KeyboardAppEntry } from "../../../../foundation/native/stored/KeyboardSettings";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { useTranslation } from "../../../../i18n/i18n";
import { clientSettingsActions } from "../../../../input-methods/settings/clientSettingsActions";
import { OpenRowState } from "../../../../ui/controls/swipe/OpenRowState";
import { PageContainer } from "../../../../ui/page/PageContainer";
import { PageHeader } from "../../../../ui/page/PageHeader";
import { PageHeaderBackButton } from "../../../../ui/page/PageHeaderBackButton";
import { PageHeaderTitle } from "../../../../ui/page/PageHeaderTitle";
import { usePreventBack } from "../../shell/navigation/usePreventBack";
import { AddKeyboardSheet } from "./AddKeyboardSheet";
import { EditButton } from "./EditButton";
import { KeyboardList } from "./KeyboardList";
import { KeyboardSketch } from "./KeyboardSketch";

/**
 * Page on which the user can add, remove and reorder keyboards. Each change takes effect
 * immediately.
 */
export function KeyboardSettingsPage() {
  const { t } = useTranslation();
  const [isEditing, setEditing] = useState(false);
  const [isRowOpen, setRowOpen] = useState(false);
  const [openRowState] = useState(() => new OpenRowState(setRowOpen));
  const [addSheetState, setAddSheetState] = useState<{ isOpen: boolean; initialLocale?: string }>({
    isOpen: false,
  });
  usePreventBack(() => {
    setEditing(false);
    return isEditing;
  });
  useFocusEffect(useCallback(() => fireAndForget(clientSettingsActions.refreshFromServer()), []));

  const isDone = isEditing || isRowOpen;
  const toggleEditing = () => {
    openRowState.closeAll();
    setEditing(!isDone);
  };
  const openVariants = useCallback((entry: KeyboardAppEntry) => {
    if (entry.type === "ime") setAddSheetState({ isOpen: true, initialLocale: entry.locale });
  }, []);
  return (
    <PageContainer disableBottomEdge className="bg-background-main">
      <PageHeader
        leftNode={!isEditing && <PageHeaderBackButton />}
        mainNode={
          // Limit the width of the title, to leave space for the button's label.
          <PageHeaderTitle className="max-w-[46%]">{t("keyboard_settings__title")}</PageHeaderTitle>
        }
        rightNode={<EditButton isDone={isDone} onPress={toggleEditing} />}
      />
      <View className="flex-1 px-4 pt-2">
        <View className="rounded-2xl bg-outline-tertiary px-4 pt-4">
          <View
            aria-hidden
            className="overflow-hidden rounded-t-lg"
            style={{ aspectRatio: 329 / 120 }}
          >
            <KeyboardSketch />
          </View>
        </View>
        <KeyboardList
          isEditing={isEditing}
          openRowState={openRowState}
          onSelect={openVariants}
          onAdd={() => setAddSheetState({ isOpen: true })}
        />
      </View>
      <AddKeyboardSheet {...addSheetState} onClose={() => setAddSheetState({ isOpen: false })} />
    </PageContainer>
  );
}
