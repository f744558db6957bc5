import type { ReactNode } from "react";
import { Animated, View } from "react-native";
import { mergeClasses } from "../../theme/mergeClasses";
import type { OpenRowState } from "./OpenRowState";
import { PressedGround } from "./PressedGround";
import { useButtonsPlace } from "./useButtonsPlace";
import { useSwipe } from "./useSwipe";

interface Props {
  id: string;
  /** Shared by the rows of one list. */
  rows: OpenRowState;
  /** How many `ListActionButton`s a swipe to the left lays open. */
  buttonCount: number;
  /** Called while they are in sight: most rows never show theirs. */
  buttons(): ReactNode;
  /** The rows of a list, or of one part of it, are one card. */
  isFirst: boolean;
  isLast: boolean;
  disabled?: boolean;
  /** Looks pressed without a finger on it. */
  isHeld?: boolean;
  /** A press does no more than to close open rows. */
  isPlain?: boolean;
  className?: string;
  frontClassName?: string;
  onPress(): void;
  /** May ask for a way to open the row without a swipe. */
  children: ReactNode | ((open: () => void) => ReactNode);
}

const BUTTON = 72;
const GAP = 8;

/** One row of a card, with buttons behind it. */
export function SwipeRow(props: Props) {
  const { id, rows, buttonCount, buttons, isFirst, isLast, onPress, children } = props;
  const distance = buttonCount * (BUTTON + GAP) + GAP;
  const { disabled = false, isHeld = false, className, frontClassName } = props;
  const buttonsPlace = useButtonsPlace();
  const { place, handlers, isOpen, open, close } = useSwipe({
    id,
    rows,
    distance,
    disabled,
    onBegin: buttonsPlace.placeAt,
  });
  return (
    <View
      ref={buttonsPlace.row}
      className={mergeClasses(
        "border-outline-secondary border-x border-t bg-background-main",
        // Only there is something to cut off; a list of rows that all do so scrolls heavily.
        (isOpen || isFirst || isLast) && "overflow-hidden",
        isFirst && "rounded-t-2xl",
        isLast && "rounded-b-2xl border-b",
        className,
      )}
    >
      {isOpen && (
        <View className="absolute right-0 flex-row gap-2 p-2" style={buttonsPlace.place}>
          {buttons()}
        </View>
      )}
      <Animated.View {...handlers} style={{ flexGrow: 1, transform: [{ translateX: place }] }}>
        <PressedGround
          isHeld={isHeld || isOpen}
          isPlain={props.isPlain}
          open={disabled ? undefined : open}
          className={mergeClasses(isOpen && "rounded-r-2xl", frontClassName)}
          // A finger never presses an open row; whoever has none closes it so, too.
          onPress={isOpen ? close : onPress}
        >
          {typeof children === "function" ? children(open) : children}
        </PressedGround>
      </Animated.View>
    </View>
  );
}
