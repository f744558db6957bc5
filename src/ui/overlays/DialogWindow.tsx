import type { ReactNode } from "react";
import { Animated, View } from "react-native";
import { mergeClasses } from "../theme/mergeClasses";
import { Backdrop } from "./Backdrop";
import { Centred } from "./Centred";
import { OverlayWindow } from "./OverlayWindow";

interface Props {
  /** What a screen reader calls it. */
  name: string;
  isOpen: boolean;
  /** Beside the dialog, and by the back control. */
  close(): void;
  className?: string;
  children: ReactNode;
}

const GROWING = { inputRange: [0, 1], outputRange: [0.95, 1] };

/** A dialog's box, in the middle of what the keyboard leaves of the screen. */
export function DialogWindow({ name, isOpen, close, className, children }: Props) {
  return (
    <OverlayWindow isOpen={isOpen} onRequestClose={close}>
      {(progress) => (
        <>
          <Backdrop progress={progress} onPress={close} />
          <Centred>
            <Animated.View
              style={{
                width: "100%",
                maxWidth: 400,
                flexShrink: 1,
                opacity: progress,
                transform: [{ scale: progress.interpolate(GROWING) }],
              }}
            >
              <View
                role="alertdialog"
                aria-label={name}
                className={mergeClasses("shrink rounded-3xl bg-background-0 p-6", className)}
              >
                {children}
              </View>
            </Animated.View>
          </Centred>
        </>
      )}
    </OverlayWindow>
  );
}
