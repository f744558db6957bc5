import { type Animated, Pressable, View } from "react-native";
import { AppIconSet } from "../../../../ui/icons/AppIconSet";
import { keyboardListActions } from "./keyboardList";
import type { Drag } from "./useDrag";
import { useDragHandle } from "./useDragHandle";

interface Props {
  id: string;
  /** Of the keyboard that it moves. */
  name: string;
  /** From 0. */
  place: number;
  top: Animated.Value;
  drag: Drag;
}

const STEPS = [{ name: "increment" }, { name: "decrement" }];

/** Takes the row along with a finger; a screen reader and a key move it by one place, as a slider. */
export function DragHandle({ id, name, place, top, drag }: Props) {
  const handlers = useDragHandle(id, top, drag);
  return (
    <Pressable
      role="slider"
      aria-label={name}
      aria-valuetext={`${place + 1}`}
      accessibilityActions={STEPS}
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
