import { useEffect } from "react";
import { Animated, KeyboardAvoidingView, View } from "react-native";
import { mergeClasses } from "../theme/mergeClasses";
import { SHADOW } from "../theme/shadow";
import { Backdrop } from "./Backdrop";
import { feedback } from "./GlobalFeedback";
import { OverlayWindow } from "./OverlayWindow";

const { close, host } = feedback;

/** Stands once in the main app's root: from then on `GlobalFeedback` shows something. */
export function FeedbackHost() {
  const { isOpen, config } = feedback.use();
  useEffect(host, []);
  const { backdropProps, containerProps, render } = config ?? {};
  const closeByHand = () => {
    if (!backdropProps?.disabled) close();
  };
  return (
    <OverlayWindow isOpen={isOpen} onRequestClose={closeByHand}>
      {(progress) => (
        <>
          <Backdrop progress={progress} onPress={close} {...backdropProps} />
          <KeyboardAvoidingView
            behavior="padding"
            pointerEvents="box-none"
            className="flex-1 items-center justify-center p-4"
          >
            <Animated.View className="max-w-full" style={{ opacity: progress }}>
              <View
                {...containerProps}
                className={mergeClasses(
                  "max-w-full rounded-2xl bg-primary-main p-4",
                  containerProps?.className,
                )}
                style={[SHADOW, containerProps?.style]}
              >
                {render?.(feedback)}
              </View>
            </Animated.View>
          </KeyboardAvoidingView>
        </>
      )}
    </OverlayWindow>
  );
}
