import { useEffect } from "react";
import { Animated, View } from "react-native";
import { mergeClasses } from "../theme/mergeClasses";
import { BOX_SHADOW } from "../theme/shadow";
import { Backdrop } from "./Backdrop";
import { Centred } from "./Centred";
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
          <Centred>
            <Animated.View style={{ maxWidth: "100%", opacity: progress }}>
              <View
                {...containerProps}
                className={mergeClasses(
                  "max-w-full rounded-2xl bg-primary-main p-4",
                  containerProps?.className,
                )}
                style={[BOX_SHADOW, containerProps?.style]}
              >
                {render?.(feedback)}
              </View>
            </Animated.View>
          </Centred>
        </>
      )}
    </OverlayWindow>
  );
}
