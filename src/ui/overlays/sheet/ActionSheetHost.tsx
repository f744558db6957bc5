import { useEffect, useState } from "react";
import {
  Animated,
  AppState,
  KeyboardAvoidingView,
  PanResponder,
  useWindowDimensions,
  View,
} from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { mergeClasses } from "../../theme/mergeClasses";
import { Backdrop } from "../Backdrop";
import { type ActionSheetConfig, actionSheet } from "../GlobalActionSheet";
import { OverlayWindow } from "../OverlayWindow";

const { close, host } = actionSheet;

/** How far, or how fast, the sheet must be drawn down to close. */
const FAR = 80;
const FAST = 0.5;

/** Stands once in the main app's root: from then on `GlobalActionSheet` shows something. */
export function ActionSheetHost() {
  const { isOpen, config } = actionSheet.use();
  useEffect(host, []);
  useEffect(() => {
    const subscription = AppState.addEventListener("change", (state) => {
      if (state === "background") close();
    });
    return () => subscription.remove();
  }, []);
  return (
    <OverlayWindow isOpen={isOpen} duration={250} onRequestClose={close}>
      {(progress) => (
        <>
          <Backdrop progress={progress} onPress={close} />
          {config && <Panel progress={progress} config={config} />}
        </>
      )}
    </OverlayWindow>
  );
}

function Panel({ progress, config }: { progress: Animated.Value; config: ActionSheetConfig }) {
  const window = useWindowDimensions();
  const { top, bottom } = useSafeAreaInsets();
  // Until it is measured, below the screen is far enough.
  const [height] = useState(() => new Animated.Value(window.height));
  const { drawn, handlers } = useDrawingDown();
  const below = Animated.multiply(Animated.subtract(1, progress), height);
  return (
    <KeyboardAvoidingView
      behavior="padding"
      pointerEvents="box-none"
      className="flex-1 justify-end"
      style={{ paddingTop: top + 24 }}
    >
      <Animated.View
        style={{ flexShrink: 1, transform: [{ translateY: Animated.add(below, drawn) }] }}
      >
        <View
          className={mergeClasses(
            "shrink rounded-t-3xl bg-background-0 px-4 pb-4",
            config.containerClassName,
          )}
          style={[bottom > 0 && { paddingBottom: bottom + 16 }, config.containerStyle]}
          onLayout={({ nativeEvent }) => height.setValue(nativeEvent.layout.height)}
        >
          <View
            {...handlers}
            testID="sheet-indicator"
            className={mergeClasses("h-7 items-center pt-2", config.indicatorClassName)}
            style={config.indicatorStyle}
          >
            <View className="h-1 w-10 rounded-full bg-background-300" />
          </View>
          {config.render(actionSheet)}
        </View>
      </Animated.View>
    </KeyboardAvoidingView>
  );
}

function useDrawingDown() {
  const [{ drawn, handlers }] = useState(() => {
    const drawn = new Animated.Value(0);
    const goBack = () => Animated.spring(drawn, { toValue: 0, useNativeDriver: true }).start();
    const { panHandlers } = PanResponder.create({
      onStartShouldSetPanResponder: () => true,
      onPanResponderMove: (_, { dy }) => drawn.setValue(Math.max(0, dy)),
      onPanResponderRelease: (_, { dy, vy }) => (dy > FAR || vy > FAST ? close() : goBack()),
      onPanResponderTerminate: goBack,
    });
    return { drawn, handlers: panHandlers };
  });
  return { drawn, handlers };
}
