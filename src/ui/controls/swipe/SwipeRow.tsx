import type { ReactNode } from "react";
import { Animated, View } from "react-native";
import { mergeClasses } from "../../theme/mergeClasses";
import type { OpenRowState } from "./OpenRowState";
import { SwipeRowFront } from "./SwipeRowFront";
import { useButtonPosition } from "./useButtonPosition";
import { useSwipe } from "./useSwipe";

interface Props {
  id: string;
  /** Shared by the rows of one list. */
  openRowState: OpenRowState;
  /** How many `ListActionButton`s a swipe to the left lays open. */
  buttonCount: number;
  /** Called while they are in sight: most rows never show theirs. */
  renderButtons(): ReactNode;
  /** The rows of a list, or of one part of it, are one card. */
  isFirst: boolean;
  isLast: boolean;
  disabled?: boolean;
  /** Looks pressed without a finger on it. */
  isHighlighted?: boolean;
  /** A press does no more than to close open rows. */
  isPressDisabled?: boolean;
  className?: string;
  frontClassName?: string;
  onPress(): void;
  /** May ask for a way to open the row without a swipe. */
  children: ReactNode | ((open: () => void) => ReactNode);
}

const BUTTON_WIDTH = 72;
const BUTTON_GAP = 8;

/** One row of a card, with buttons behind it. */
export function SwipeRow(props: Props) {
  const { id, openRowState, buttonCount, renderButtons, isFirst, isLast, onPress, children } =
    props;
  const distance = buttonCount * (BUTTON_WIDTH + BUTTON_GAP) + BUTTON_GAP;
  const { disabled = false, isHighlighted = false, className, frontClassName } = props;
  const buttonPosition = useButtonPosition();
  const { translateX, handlers, isOpen, open, close } = useSwipe({
    id,
    openRowState,
    distance,
    disabled,
    onSwipeStart: buttonPosition.alignWithTouch,
  });
  return (
    <View
      ref={buttonPosition.rowRef}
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
        <View className="absolute right-0 flex-row gap-2 p-2" style={buttonPosition.position}>
          {renderButtons()}
        </View>
      )}
      <Animated.View {...handlers} style={{ flexGrow: 1, transform: [{ translateX }] }}>
        <SwipeRowFront
          isHighlighted={isHighlighted || isOpen}
          isPressDisabled={props.isPressDisabled}
          onOpen={disabled ? undefined : open}
          className={mergeClasses(isOpen && "rounded-r-2xl", frontClassName)}
          // A finger never presses an open row; whoever has none closes it so, too.
          onPress={isOpen ? close : onPress}
        >
          {typeof children === "function" ? children(open) : children}
        </SwipeRowFront>
      </Animated.View>
    </View>
  );
}
