import { useEffect } from "react";
import { Animated, View } from "react-native";
import { mergeClasses } from "../theme/mergeClasses";
import { MESSAGE_SHADOW } from "../theme/shadow";
import { Backdrop } from "./Backdrop";
import { CenteredContent } from "./CenteredContent";
import { feedbackStore } from "./GlobalFeedback";
import { OverlayWindow } from "./OverlayWindow";

const { close, registerHost } = feedbackStore;

/**
 * Renders the messages of `GlobalFeedback`, which does nothing without this component. Belongs in
 * the main app's root.
 */
export function FeedbackHost() {
  const { isOpen, config } = feedbackStore.useOverlayState();
  useEffect(registerHost, []);
  const { backdropProps, containerProps, render } = config ?? {};
  const handleRequestClose = () => {
    if (!backdropProps?.disabled) close();
  };
  return (
    <OverlayWindow isOpen={isOpen} onRequestClose={handleRequestClose}>
      {(progress) => (
        <>
          <Backdrop progress={progress} onPress={close} {...backdropProps} />
          <CenteredContent>
            <Animated.View style={{ maxWidth: "100%", opacity: progress }}>
              <View
                {...containerProps}
                className={mergeClasses(
                  "max-w-full rounded-2xl bg-primary-main p-4",
                  containerProps?.className,
                )}
                style={[MESSAGE_SHADOW, containerProps?.style]}
              >
                {render?.(feedbackStore)}
              </View>
            </Animated.View>
          </CenteredContent>
        </>
      )}
    </OverlayWindow>
  );
}
