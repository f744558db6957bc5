import type { ReactNode } from "react";
import { Animated, View } from "react-native";
import { mergeClasses } from "../../theme/mergeClasses";
import type { OpenRows } from "./OpenRows";
import { PressedGround } from "./PressedGround";
import { useSwipe } from "./useSwipe";

interface Props {
  id: string;
  /** Shared by the rows of one list. */
  rows: OpenRows;
  /** How many `ListActionButton`s a swipe to the left lays open. */
  buttonCount: number;
  /** Called while they are in sight: most rows never show theirs. */
  buttons(): ReactNode;
  /** The rows of a list, or of one part of it, are one card. */
  isFirst: boolean;
  isLast: boolean;
  onPress(): void;
  children: ReactNode;
}

const BUTTON = 72;
const GAP = 8;

/** One row of a card, with buttons behind it. */
export function SwipeRow(props: Props) {
  const { id, rows, buttonCount, buttons, isFirst, isLast, onPress, children } = props;
  const distance = buttonCount * (BUTTON + GAP) + GAP;
  const { place, handlers, isOpen } = useSwipe({ id, rows, distance, disabled: false });
  return (
    <View
      className={mergeClasses(
        "overflow-hidden border-outline-main border-x border-t",
        isFirst && "rounded-t-2xl",
        isLast && "rounded-b-2xl border-b",
      )}
    >
      {isOpen && <View className="absolute inset-y-0 right-0 flex-row gap-2 p-2">{buttons()}</View>}
      <Animated.View {...handlers} style={{ transform: [{ translateX: place }] }}>
        <PressedGround isHeld={isOpen} onPress={onPress}>
          {children}
        </PressedGround>
      </Animated.View>
    </View>
  );
}
