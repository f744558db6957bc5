import { memo, useEffect, useState } from "react";
import { Animated, View } from "react-native";
import type { KeyboardAppEntry } from "../../../../foundation/native/stored/KeyboardSettings";
import { useTranslation } from "../../../../i18n/i18n";
import { hasMultipleInputMethodVariants } from "../../../../input-methods/inputMethods";
import { AutoShrinkText } from "../../../../ui/controls/AutoShrinkText";
import { ListActionButton } from "../../../../ui/controls/swipe/ListActionButton";
import type { OpenRowState } from "../../../../ui/controls/swipe/OpenRowState";
import { SwipeRow } from "../../../../ui/controls/swipe/SwipeRow";
import { Text } from "../../../../ui/controls/Text";
import { AppIconSet } from "../../../../ui/icons/AppIconSet";
import { DRAGGED_SHADOW } from "../../../../ui/theme/shadow";
import { heightOf } from "./arrangement";
import { DragHandle } from "./DragHandle";
import { keyboardListActions } from "./keyboardList";
import { keyboardNames } from "./keyboardNames";
import { RemoveButton } from "./RemoveButton";
import type { Drag } from "./useDrag";

interface Props {
  entry: KeyboardAppEntry;
  /** In the list. */
  top: number;
  /** Among the others, from 0. */
  place: number;
  isDragged: boolean;
  isEditing: boolean;
  rows: OpenRowState;
  drag: Drag;
  choose(entry: KeyboardAppEntry): void;
}

const MOVE = 200;

export const KeyboardRow = memo(function KeyboardRow(props: Props) {
  const { entry, top, place, isDragged, isEditing, rows, drag, choose } = props;
  const { t } = useTranslation();
  const [name, detail] = keyboardNames(entry, t);
  const isVoice = entry.type === "voice";
  const canChoose = !isVoice && !isEditing && hasMultipleInputMethodVariants(entry.locale);
  const [movingTop] = useState(() => new Animated.Value(top));
  useEffect(() => {
    if (isDragged) return;
    Animated.timing(movingTop, { toValue: top, duration: MOVE, useNativeDriver: false }).start();
  }, [movingTop, top, isDragged]);
  return (
    <Animated.View
      testID={entry.id}
      style={{
        position: "absolute",
        left: 0,
        right: 0,
        height: heightOf(entry),
        zIndex: isDragged ? 1 : 0,
        transform: [{ translateY: movingTop }],
        ...(isDragged && DRAGGED_SHADOW),
      }}
    >
      <SwipeRow
        id={entry.id}
        rows={rows}
        isFirst={place === 0}
        isLast={false}
        isHeld={isDragged}
        disabled={isVoice || isDragged}
        isPlain={!canChoose}
        // The line above belongs to the row before: what stands in this one would lie between two points.
        className="absolute inset-0 -top-px"
        frontClassName="min-h-0 gap-2 py-0"
        buttonCount={1}
        buttons={() => (
          <ListActionButton
            isLow
            className="bg-error-main"
            icon={<AppIconSet.DeleteOutlineIcon size={20} className="text-background-0" />}
            title={t("keyboard_settings__delete")}
            onPress={() => {
              rows.closeAll();
              keyboardListActions.remove(entry.id);
            }}
          />
        )}
        onPress={() => {
          rows.closeAll();
          if (canChoose) choose(entry);
        }}
      >
        {(open) => (
          <>
            {!isVoice && <RemoveButton name={name} isShown={isEditing} onPress={open} />}
            <View className="min-w-0 shrink grow gap-1">
              <AutoShrinkText className="text-md text-typography-primary leading-md">
                {name}
              </AutoShrinkText>
              {detail && (
                <Text numberOfLines={1} className="text-sm text-typography-tertiary leading-sm">
                  {detail}
                </Text>
              )}
            </View>
            <DragHandle id={entry.id} name={name} place={place} top={movingTop} drag={drag} />
          </>
        )}
      </SwipeRow>
    </Animated.View>
  );
});
