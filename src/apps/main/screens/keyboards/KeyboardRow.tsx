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
import { getMotionDuration } from "../../../../ui/motion";
import { DRAGGED_SHADOW } from "../../../../ui/theme/shadow";
import { DragHandle } from "./DragHandle";
import { getKeyboardNames } from "./getKeyboardNames";
import { keyboardListActions } from "./keyboardList";
import { RemoveButton } from "./RemoveButton";
import { getRowHeight } from "./rowLayout";
import type { DragController } from "./useDragToReorder";

interface Props {
  entry: KeyboardAppEntry;
  /** The row's vertical position within the list. */
  top: number;
  /** The row's position in the list, starting at 0. */
  index: number;
  isDragged: boolean;
  isEditing: boolean;
  openRowState: OpenRowState;
  dragController: DragController;
  onSelect(entry: KeyboardAppEntry): void;
}

const MOVE_DURATION_MS = 200;

export const KeyboardRow = memo(function KeyboardRow(props: Props) {
  const { entry, top, index, isDragged, isEditing, openRowState, dragController, onSelect } = props;
  const { t } = useTranslation();
  const [name, detail] = getKeyboardNames(entry, t);
  const isVoice = entry.type === "voice";
  const canSelect = !isVoice && !isEditing && hasMultipleInputMethodVariants(entry.locale);
  const [animatedTop] = useState(() => new Animated.Value(top));
  useEffect(() => {
    if (isDragged) return;
    Animated.timing(animatedTop, {
      toValue: top,
      duration: getMotionDuration(MOVE_DURATION_MS),
      useNativeDriver: false,
    }).start();
  }, [animatedTop, top, isDragged]);
  return (
    <Animated.View
      testID={entry.id}
      style={{
        position: "absolute",
        left: 0,
        right: 0,
        height: getRowHeight(entry),
        zIndex: isDragged ? 1 : 0,
        transform: [{ translateY: animatedTop }],
        ...(isDragged && DRAGGED_SHADOW),
      }}
    >
      <SwipeRow
        id={entry.id}
        openRowState={openRowState}
        isFirst={index === 0}
        isLast={false}
        isHighlighted={isDragged}
        disabled={isVoice || isDragged}
        isPressDisabled={!canSelect}
        // Overlap the border of the previous row by one point. Otherwise, the height below the
        // border would be odd, and the content would be centred on half a point.
        className="absolute inset-0 -top-px"
        frontClassName="min-h-0 gap-2 py-0"
        buttonCount={1}
        renderButtons={() => (
          <ListActionButton
            isSingleLine
            className="bg-error-main"
            icon={<AppIconSet.DeleteOutlineIcon size={20} className="text-background-0" />}
            title={t("keyboard_settings__delete")}
            onPress={() => {
              openRowState.closeAll();
              keyboardListActions.remove(entry.id);
            }}
          />
        )}
        onPress={() => {
          openRowState.closeAll();
          if (canSelect) onSelect(entry);
        }}
      >
        {(open) => (
          <>
            {!isVoice && <RemoveButton keyboardName={name} isVisible={isEditing} onPress={open} />}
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
            <DragHandle
              id={entry.id}
              keyboardName={name}
              index={index}
              animatedTop={animatedTop}
              dragController={dragController}
            />
          </>
        )}
      </SwipeRow>
    </Animated.View>
  );
});
