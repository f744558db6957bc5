import { type ReactNode, useState } from "react";
import {
  Animated,
  KeyboardAvoidingView,
  PanResponder,
  type StyleProp,
  useWindowDimensions,
  View,
  type ViewStyle,
} from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { useLatestRef } from "../../hooks/useLatestRef";
import { mergeClasses } from "../../theme/mergeClasses";
import { Backdrop } from "../Backdrop";
import { OverlayWindow } from "../OverlayWindow";

/**
 * Dragging the sheet down by this distance (in points) or at this velocity (in points per
 * millisecond) closes it.
 */
const MIN_CLOSE_DISTANCE = 80;
const MIN_CLOSE_VELOCITY = 0.5;

/**
 * Minimum gap between the sheet and the status bar, in points. Full-height sheets have a smaller
 * gap.
 */
const MIN_TOP_GAP = 24;
const FULL_HEIGHT_TOP_GAP = 4;

interface SheetStyleProps {
  /** Class names for the panel that contains the sheet's content. */
  containerClassName?: string;
  containerStyle?: StyleProp<ViewStyle>;
  /** Class names for the drag handle at the top of the sheet. */
  indicatorClassName?: string;
  indicatorStyle?: StyleProp<ViewStyle>;
  /** Extends the sheet up to the status bar, even if its content is short. */
  isFullHeight?: boolean;
}

interface Props extends SheetStyleProps {
  isOpen: boolean;
  /** Called when the user taps outside the sheet or drags it down. */
  onClose(): void;
  /** Called when the user presses the Back button. By default, this closes the sheet. */
  onBack?(): void;
  children: ReactNode;
}

/** Sheet that slides up from the bottom of the screen and covers the app. */
export function BottomSheet({ isOpen, onClose, onBack = onClose, children, ...styleProps }: Props) {
  return (
    <OverlayWindow isOpen={isOpen} duration={250} onRequestClose={onBack}>
      {(progress) => (
        <>
          <Backdrop progress={progress} onPress={onClose} />
          <SheetPanel progress={progress} onClose={onClose} {...styleProps}>
            {children}
          </SheetPanel>
        </>
      )}
    </OverlayWindow>
  );
}

type SheetPanelProps = Omit<Props, "isOpen" | "onBack"> & { progress: Animated.Value };

function SheetPanel({ progress, onClose, children, isFullHeight, ...styleProps }: SheetPanelProps) {
  const window = useWindowDimensions();
  const { top, bottom } = useSafeAreaInsets();
  // Start with the height of the window, to hide the sheet below the screen until it has been
  // measured.
  const [height] = useState(() => new Animated.Value(window.height));
  const { dragOffset, handlers } = useDragToClose(onClose);
  const slideOffset = Animated.multiply(Animated.subtract(1, progress), height);
  return (
    <KeyboardAvoidingView
      behavior="padding"
      pointerEvents="box-none"
      className="flex-1 justify-end"
      style={{ paddingTop: top + (isFullHeight ? FULL_HEIGHT_TOP_GAP : MIN_TOP_GAP) }}
    >
      <Animated.View
        style={{
          flexShrink: 1,
          flexGrow: isFullHeight ? 1 : 0,
          transform: [{ translateY: Animated.add(slideOffset, dragOffset) }],
        }}
      >
        <View
          className={mergeClasses(
            "shrink rounded-t-3xl bg-background-0 px-4 pb-4",
            isFullHeight && "grow rounded-t-[38px]",
            styleProps.containerClassName,
          )}
          style={[bottom > 0 && { paddingBottom: bottom + 16 }, styleProps.containerStyle]}
          onLayout={({ nativeEvent }) => height.setValue(nativeEvent.layout.height)}
        >
          <View
            {...handlers}
            testID="sheet-indicator"
            className={mergeClasses("h-7 items-center pt-2", styleProps.indicatorClassName)}
            style={styleProps.indicatorStyle}
          >
            <View className="h-1 w-10 rounded-full bg-background-300" />
          </View>
          {children}
        </View>
      </Animated.View>
    </KeyboardAvoidingView>
  );
}

function useDragToClose(onClose: () => void) {
  const latestOnClose = useLatestRef(onClose);
  const [{ dragOffset, handlers }] = useState(() => {
    const dragOffset = new Animated.Value(0);
    const snapBack = () =>
      Animated.spring(dragOffset, { toValue: 0, useNativeDriver: true }).start();
    const { panHandlers } = PanResponder.create({
      onStartShouldSetPanResponder: () => true,
      onPanResponderMove: (_, { dy }) => dragOffset.setValue(Math.max(0, dy)),
      onPanResponderRelease: (_, { dy, vy }) =>
        dy > MIN_CLOSE_DISTANCE || vy > MIN_CLOSE_VELOCITY ? latestOnClose.current() : snapBack(),
      onPanResponderTerminate: snapBack,
    });
    return { dragOffset, handlers: panHandlers };
  });
  return { dragOffset, handlers };
}
