import { useRef } from "react";
import { ScrollView, View } from "react-native";
import type { KeyboardAppEntry } from "../../../../foundation/native/stored/KeyboardSettings";
import { useTranslation } from "../../../../i18n/i18n";
import type { OpenRowState } from "../../../../ui/controls/swipe/OpenRowState";
import { Text } from "../../../../ui/controls/Text";
import { Touchable } from "../../../../ui/controls/Touchable";
import { topsOf, withMoved } from "./arrangement";
import { KeyboardRow } from "./KeyboardRow";
import { keyboardListActions, useKeyboardList } from "./keyboardList";
import { useDrag } from "./useDrag";

interface Props {
  isEditing: boolean;
  rows: OpenRowState;
  choose(entry: KeyboardAppEntry): void;
  add(): void;
}

/** One card: the keyboards in the order of their pages, and the way to more. */
export function KeyboardList({ isEditing, rows, choose, add }: Props) {
  const { t } = useTranslation();
  const entries = useKeyboardList();
  const list = useRef<ScrollView>(null);
  const { drag, dragged, scroll } = useDrag({
    entries,
    rows,
    list,
    onDrop: keyboardListActions.reorder,
  });
  const shown = dragged ? withMoved(entries, dragged.id, dragged.place) : entries;
  const { tops, end } = topsOf(shown);
  return (
    <ScrollView
      ref={list}
      className="mt-8 flex-1"
      contentContainerClassName="pt-px pb-8"
      showsVerticalScrollIndicator={false}
      scrollEnabled={!dragged}
      scrollEventThrottle={16}
      onLayout={({ nativeEvent }) => {
        scroll.height = nativeEvent.layout.height;
      }}
      onScroll={({ nativeEvent }) => {
        scroll.offset = nativeEvent.contentOffset.y;
      }}
      onScrollBeginDrag={() => rows.closeAll()}
    >
      <View className="rounded-t-2xl bg-background-100" style={{ height: end }}>
        {entries.map((entry) => (
          <KeyboardRow
            key={entry.id}
            entry={entry}
            top={tops.get(entry.id) ?? 0}
            place={shown.indexOf(entry)}
            isDragged={dragged?.id === entry.id}
            isEditing={isEditing}
            rows={rows}
            drag={drag}
            choose={choose}
          />
        ))}
      </View>
      <Touchable
        activeOpacity={0.7}
        className="min-h-[59px] justify-center rounded-b-2xl border border-outline-secondary bg-background-main px-4"
        onPress={add}
      >
        <Text className="text-link text-md">{t("keyboard_settings__add_new_keyboard")}</Text>
      </Touchable>
    </ScrollView>
  );
}
