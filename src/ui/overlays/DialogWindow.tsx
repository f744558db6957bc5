import type { ReactNode } from "react";
import { Animated, View } from "react-native";
import { mergeClasses } from "../theme/mergeClasses";
import { Backdrop } from "./Backdrop";
import { CenteredContent } from "./CenteredContent";
import { OverlayWindow } from "./OverlayWindow";

interface Props {
  /** Name of the dialog for screen readers. */
  accessibilityLabel: string;
  isOpen: boolean;
  /** Called when the user taps outside the dialog or presses the Back button. */
  onClose(): void;
  className?: string;
  children: ReactNode;
}

const OPENING_SCALE = { inputRange: [0, 1], outputRange: [0.95, 1] };

/**
 * Dialog in the centre of the screen. While the keyboard is open, the dialog is centred above it.
 */
export function DialogWindow({ accessibilityLabel, isOpen, onClose, className, children }: Props) {
  return (
    <OverlayWindow isOpen={isOpen} onRequestClose={onClose}>
      {(progress) => (
        <>
          <Backdrop progress={progress} onPress={onClose} />
          <CenteredContent>
            <Animated.View
              style={{
                width: "100%",
                maxWidth: 400,
                flexShrink: 1,
                opacity: progress,
                transform: [{ scale: progress.interpolate(OPENING_SCALE) }],
              }}
            >
              <View
                role="alertdialog"
                aria-label={accessibilityLabel}
                className={mergeClasses("shrink rounded-3xl bg-background-0 p-6", className)}
              >
                {children}
              </View>
            </Animated.View>
          </CenteredContent>
        </>
      )}
    </OverlayWindow>
  );
}
