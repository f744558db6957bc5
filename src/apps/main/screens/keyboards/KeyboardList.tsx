import { useRef } from "react";
import { ScrollView, View } from "react-native";
import type { KeyboardAppEntry } from "../../../../foundation/native/stored/KeyboardSettings";
import { useTranslation } from "../../../../i18n/i18n";
import type { OpenRowState } from "../../../../ui/controls/swipe/OpenRowState";
import { Text } from "../../../../ui/controls/Text";
import { Touchable } from "../../../../ui/controls/Touchable";
import { KeyboardRow } from "./KeyboardRow";
import { keyboardListActions, useKeyboardList } from "./keyboardList";
import { getRowPositions, moveEntry } from "./rowLayout";
import { useDragToReorder } from "./useDragToReorder";

interface Props {
  isEditing: boolean;
  openRowState: OpenRowState;
  onSelect(entry: KeyboardAppEntry): void;
  onAdd(): void;
}

/** The user's keyboards in the order of their pages, and a button to add more. */
export function KeyboardList({ isEditing, openRowState, onSelect, onAdd }: Props) {
  const { t } = useTranslation();
  const entries = useKeyboardList();
  const listRef = useRef<ScrollView>(null);
  const { dragController, draggedRow, scrollState } = useDragToReorder({
    entries,
    openRowState,
    listRef,
    onDrop: keyboardListActions.reorder,
  });
  const orderedEntries = draggedRow ? moveEntry(entries, draggedRow.id, draggedRow.index) : entries;
  const { tops, totalHeight } = getRowPositions(orderedEntries);
  return (
    <ScrollView
      ref={listRef}
      className="mt-8 flex-1"
      contentContainerClassName="pt-px pb-8"
      showsVerticalScrollIndicator={false}
      scrollEnabled={!draggedRow}
      scrollEventThrottle={16}
      onLayout={({ nativeEvent }) => {
        scrollState.height = nativeEvent.layout.height;
      }}
      onScroll={({ nativeEvent }) => {
        scrollState.offset = nativeEvent.contentOffset.y;
      }}
      onScrollBeginDrag={() => openRowState.closeAll()}
    >
      <View className="rounded-t-2xl bg-background-100" style={{ height: totalHeight }}>
        {entries.map((entry) => (
          <KeyboardRow
            key={entry.id}
            entry={entry}
            top={tops.get(entry.id) ?? 0}
            index={orderedEntries.indexOf(entry)}
            isDragged={draggedRow?.id === entry.id}
            isEditing={isEditing}
            openRowState={openRowState}
            dragController={dragController}
            onSelect={onSelect}
          />
        ))}
      </View>
      <Touchable
        activeOpacity={0.7}
        className="min-h-[59px] justify-center rounded-b-2xl border border-outline-secondary bg-background-main px-4"
        onPress={onAdd}
      >
        <Text className="text-link text-md">{t("keyboard_settings__add_new_keyboard")}</Text>
      </Touchable>
    </ScrollView>
  );
}
