import type { ReactNode } from "react";
import { Animated, View } from "react-native";
import { mergeClasses } from "../../theme/mergeClasses";
import type { OpenRowState } from "./OpenRowState";
import { SwipeRowFront } from "./SwipeRowFront";
import { useRowSwipe } from "./useRowSwipe";
import { useSwipeButtonPosition } from "./useSwipeButtonPosition";

interface Props {
  id: string;
  /** Shared by all rows of a list, so that only one of them can be open at a time. */
  openRowState: OpenRowState;
  /** Number of `ListActionButton`s that a swipe to the left reveals. */
  buttonCount: number;
  /** Renders the buttons. Only called while they are visible, because most rows never show them. */
  renderButtons(): ReactNode;
  /** Whether this is the first row of its card. The first row has rounded top corners. */
  isFirst: boolean;
  /** Whether this is the last row of its card. The last row has rounded bottom corners. */
  isLast: boolean;
  disabled?: boolean;
  /** Makes the row look pressed. */
  isHighlighted?: boolean;
  /**
   * Removes the button role and the pressed style. `onPress` is still called, so that it can close
   * other open rows.
   */
  isPressDisabled?: boolean;
  className?: string;
  frontClassName?: string;
  onPress(): void;
  /**
   * Content of the row, or a function that renders it. The function receives a callback that opens
   * the row without a swipe.
   */
  children: ReactNode | ((open: () => void) => ReactNode);
}

const BUTTON_WIDTH = 72;
const BUTTON_GAP = 8;

/** Row of a card. Swiping the row to the left reveals buttons. */
export function SwipeRow(props: Props) {
  const { id, openRowState, buttonCount, renderButtons, isFirst, isLast, onPress, children } =
    props;
  const distance = buttonCount * (BUTTON_WIDTH + BUTTON_GAP) + BUTTON_GAP;
  const { disabled = false, isHighlighted = false, className, frontClassName } = props;
  const buttonPosition = useSwipeButtonPosition();
  const { translateX, handlers, isOpen, open, close } = useRowSwipe({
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
        // Clip only rows that need it, because clipping every row makes a long list scroll slowly.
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
          // `useRowSwipe` handles touches on an open row. This handler closes the row for users of a
          // screen reader or hardware keyboard.
          onPress={isOpen ? close : onPress}
        >
          {typeof children === "function" ? children(open) : children}
        </SwipeRowFront>
      </Animated.View>
    </View>
  );
}
