import { type Animated, Pressable, View } from "react-native";
import { AppIconSet } from "../../../../ui/icons/AppIconSet";
import { keyboardListActions } from "./keyboardList";
import { useDragHandle } from "./useDragHandle";
import type { DragController } from "./useDragToReorder";

interface Props {
  id: string;
  /** Of the keyboard that it moves. */
  keyboardName: string;
  /** From 0. */
  index: number;
  animatedTop: Animated.Value;
  dragController: DragController;
}

const ACCESSIBILITY_ACTIONS = [{ name: "increment" }, { name: "decrement" }];

/** Takes the row along with a finger; a screen reader and a key move it by one place, as a slider. */
export function DragHandle({ id, keyboardName, index, animatedTop, dragController }: Props) {
  const handlers = useDragHandle(id, animatedTop, dragController);
  return (
    <Pressable
      role="slider"
      aria-label={keyboardName}
      aria-valuetext={`${index + 1}`}
      accessibilityActions={ACCESSIBILITY_ACTIONS}
      onAccessibilityAction={({ nativeEvent }) =>
        keyboardListActions.move(id, nativeEvent.actionName === "increment" ? -1 : 1)
      }
    >
      <View
        {...handlers}
        testID={`drag-${id}`}
        hitSlop={8}
        // Elsewhere a finger that moves scrolls the list.
        className="h-full touch-none justify-center"
      >
        <AppIconSet.DragHandleIcon size={32} className="text-typography-disable" />
      </View>
    </Pressable>
  );
}
