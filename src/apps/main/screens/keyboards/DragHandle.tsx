import { type Animated, Pressable, View } from "react-native";
import { AppIconSet } from "../../../../ui/icons/AppIconSet";
import { keyboardListActions } from "./keyboardList";
import { useDragHandle } from "./useDragHandle";
import type { DragController } from "./useDragToReorder";

interface Props {
  id: string;
  /** Name of the keyboard that this handle moves. */
  keyboardName: string;
  /** The row's position in the list, starting at 0. */
  index: number;
  animatedTop: Animated.Value;
  dragController: DragController;
}

const ACCESSIBILITY_ACTIONS = [{ name: "increment" }, { name: "decrement" }];

/**
 * Handle for dragging a row. For screen readers, it is a slider that moves the row by one position.
 * A key press on a hardware keyboard moves the row up, or from the top to the end of the list.
 */
export function DragHandle({ id, keyboardName, index, animatedTop, dragController }: Props) {
  const handlers = useDragHandle(id, animatedTop, dragController);
  return (
    <Pressable
      role="slider"
      aria-label={keyboardName}
      aria-valuetext={`${index + 1}`}
      // Never called for touches, because the inner view handles them.
      onPress={() => keyboardListActions.move(id, index === 0 ? Number.POSITIVE_INFINITY : -1)}
      accessibilityActions={ACCESSIBILITY_ACTIONS}
      onAccessibilityAction={({ nativeEvent }) =>
        keyboardListActions.move(id, nativeEvent.actionName === "increment" ? -1 : 1)
      }
    >
      <View
        {...handlers}
        testID={`drag-${id}`}
        hitSlop={8}
        // Without `touch-none`, the browser would scroll the list while the user drags the handle.
        className="h-full touch-none justify-center"
      >
        <AppIconSet.DragHandleIcon size={32} className="text-typography-disable" />
      </View>
    </Pressable>
  );
}
