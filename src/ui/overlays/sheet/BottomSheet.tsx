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

/** How far, or how fast, the sheet must be drawn down to close. */
const MIN_CLOSE_DISTANCE = 80;
const MIN_CLOSE_VELOCITY = 0.5;

/** What stays free between the sheet and the clock, at least. */
const MIN_TOP_GAP = 24;
const FULL_HEIGHT_TOP_GAP = 4;

interface SheetStyleProps {
  /** Of the panel that the sheet's content stands on. */
  containerClassName?: string;
  containerStyle?: StyleProp<ViewStyle>;
  /** Around the bar by which the sheet is drawn down. */
  indicatorClassName?: string;
  indicatorStyle?: StyleProp<ViewStyle>;
  /** Up to the clock, however little stands in it. */
  isFullHeight?: boolean;
}

interface Props extends SheetStyleProps {
  isOpen: boolean;
  /** However somebody leaves the sheet: beside it, by its bar or by the back control. */
  onClose(): void;
  children: ReactNode;
}

/** Rises from the screen's foot over the whole app. */
export function BottomSheet({ isOpen, onClose, children, ...styleProps }: Props) {
  return (
    <OverlayWindow isOpen={isOpen} duration={250} onRequestClose={onClose}>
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

type SheetPanelProps = Omit<Props, "isOpen"> & { progress: Animated.Value };

function SheetPanel({ progress, onClose, children, isFullHeight, ...styleProps }: SheetPanelProps) {
  const window = useWindowDimensions();
  const { top, bottom } = useSafeAreaInsets();
  // Until it is measured, below the screen is far enough.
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
