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
const FAR = 80;
const FAST = 0.5;

/** What stays free between the sheet and the clock, at least. */
const GAP = 24;
const TALL_GAP = 4;

interface SheetLook {
  /** Of the panel that the sheet's content stands on. */
  containerClassName?: string;
  containerStyle?: StyleProp<ViewStyle>;
  /** Around the bar by which the sheet is drawn down. */
  indicatorClassName?: string;
  indicatorStyle?: StyleProp<ViewStyle>;
  /** Up to the clock, however little stands in it. */
  isTall?: boolean;
}

interface Props extends SheetLook {
  isOpen: boolean;
  /** However somebody leaves the sheet: beside it, by its bar or by the back control. */
  close(): void;
  children: ReactNode;
}

/** Rises from the screen's foot over the whole app. */
export function BottomSheet({ isOpen, close, children, ...look }: Props) {
  return (
    <OverlayWindow isOpen={isOpen} duration={250} onRequestClose={close}>
      {(progress) => (
        <>
          <Backdrop progress={progress} onPress={close} />
          <Panel progress={progress} close={close} {...look}>
            {children}
          </Panel>
        </>
      )}
    </OverlayWindow>
  );
}

type PanelProps = Omit<Props, "isOpen"> & { progress: Animated.Value };

function Panel({ progress, close, children, isTall, ...look }: PanelProps) {
  const window = useWindowDimensions();
  const { top, bottom } = useSafeAreaInsets();
  // Until it is measured, below the screen is far enough.
  const [height] = useState(() => new Animated.Value(window.height));
  const { drawn, handlers } = useDrawingDown(close);
  const below = Animated.multiply(Animated.subtract(1, progress), height);
  return (
    <KeyboardAvoidingView
      behavior="padding"
      pointerEvents="box-none"
      className="flex-1 justify-end"
      style={{ paddingTop: top + (isTall ? TALL_GAP : GAP) }}
    >
      <Animated.View
        style={{
          flexShrink: 1,
          flexGrow: isTall ? 1 : 0,
          transform: [{ translateY: Animated.add(below, drawn) }],
        }}
      >
        <View
          className={mergeClasses(
            "shrink rounded-t-3xl bg-background-0 px-4 pb-4",
            isTall && "grow rounded-t-[38px]",
            look.containerClassName,
          )}
          style={[bottom > 0 && { paddingBottom: bottom + 16 }, look.containerStyle]}
          onLayout={({ nativeEvent }) => height.setValue(nativeEvent.layout.height)}
        >
          <View
            {...handlers}
            testID="sheet-indicator"
            className={mergeClasses("h-7 items-center pt-2", look.indicatorClassName)}
            style={look.indicatorStyle}
          >
            <View className="h-1 w-10 rounded-full bg-background-300" />
          </View>
          {children}
        </View>
      </Animated.View>
    </KeyboardAvoidingView>
  );
}

function useDrawingDown(close: () => void) {
  const latest = useLatestRef(close);
  const [{ drawn, handlers }] = useState(() => {
    const drawn = new Animated.Value(0);
    const goBack = () => Animated.spring(drawn, { toValue: 0, useNativeDriver: true }).start();
    const { panHandlers } = PanResponder.create({
      onStartShouldSetPanResponder: () => true,
      onPanResponderMove: (_, { dy }) => drawn.setValue(Math.max(0, dy)),
      onPanResponderRelease: (_, { dy, vy }) =>
        dy > FAR || vy > FAST ? latest.current() : goBack(),
      onPanResponderTerminate: goBack,
    });
    return { drawn, handlers: panHandlers };
  });
  return { drawn, handlers };
}
