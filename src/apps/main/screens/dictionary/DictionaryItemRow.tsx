import { memo } from "react";
import { View } from "react-native";
import { useTranslation } from "../../../../i18n/i18n";
import type { UserDictionaryEntry } from "../../../../services/account/dictionary/fetchWords";
import { ListActionButton } from "../../../../ui/controls/swipe/ListActionButton";
import type { OpenRowState } from "../../../../ui/controls/swipe/OpenRowState";
import { SwipeRow } from "../../../../ui/controls/swipe/SwipeRow";
import { Text } from "../../../../ui/controls/Text";
import { AppIconSet } from "../../../../ui/icons/AppIconSet";
import { WordIcon } from "./WordIcon";

interface Props {
  word: UserDictionaryEntry;
  isFirst: boolean;
  isLast: boolean;
  openRowState: OpenRowState;
  onEdit(word: UserDictionaryEntry): void;
  onDelete(word: UserDictionaryEntry): void;
}

export const DictionaryItemRow = memo(function DictionaryItemRow(props: Props) {
  const { word, isFirst, isLast, openRowState, onEdit, onDelete } = props;
  const { t } = useTranslation();
  const createRowActionHandler = (action: (word: UserDictionaryEntry) => void) => () => {
    openRowState.closeAll();
    action(word);
  };
  return (
    <SwipeRow
      id={String(word.user_dictionary_id)}
      openRowState={openRowState}
      isFirst={isFirst}
      isLast={isLast}
      onPress={() => onEdit(word)}
      buttonCount={2}
      renderButtons={() => (
        <>
          <ListActionButton
            isSingleLine
            className="bg-success-main"
            icon={<AppIconSet.EditIcon size={20} className="text-background-0" />}
            title={t("dictionary__button__edit")}
            onPress={createRowActionHandler(onEdit)}
          />
          <ListActionButton
            isSingleLine
            className="bg-error-main"
            icon={<AppIconSet.DeleteOutlineIcon size={20} className="text-background-0" />}
            title={t("dictionary__button__delete")}
            onPress={createRowActionHandler(onDelete)}
          />
        </>
      )}
    >
      <View className="w-[26px] items-center">
        <WordIcon isAutoAdded={word.auto === true} />
      </View>
      <Text className="min-w-0 shrink grow text-md text-typography-primary leading-xl">
        {word.term}
      </Text>
    </SwipeRow>
  );
});
