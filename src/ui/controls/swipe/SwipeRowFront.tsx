import { type ReactNode, useEffect, useRef, useState } from "react";
import { Pressable } from "react-native";
import { useAccessibilityState } from "../../../foundation/state/accessibilityState";
import { useTranslation } from "../../../i18n/i18n";
import { mergeClasses } from "../../theme/mergeClasses";
import { useDoubleTapGuard } from "../useDoubleTapGuard";

/**
 * How long the row stays highlighted after the user releases it, so that even a quick tap is
 * visible.
 */
const RELEASE_HIGHLIGHT_DURATION_MS = 100;

interface Props {
  /** Makes the row grey even if the user isn't pressing it, for example while it is open. */
  isHighlighted: boolean;
  /** Removes the button role and the pressed style. `onPress` is still called. */
  isPressDisabled?: boolean;
  className?: string;
  /** Opens the row without a swipe, for users of a screen reader or hardware keyboard. */
  onOpen?(): void;
  onPress(): void;
  children: ReactNode;
}

/** Part of a `SwipeRow` that slides aside to reveal the buttons. */
export function SwipeRowFront(props: Props) {
  const { isHighlighted, isPressDisabled = false, className, onOpen, onPress, children } = props;
  const { t } = useTranslation();
  const isScreenReaderOn = useAccessibilityState((state) => state.isScreenReaderOn);
  const [isPressed, setPressed] = useState(false);
  const handlePress = useDoubleTapGuard(onPress);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);
  return (
    <>
      <Pressable
        role={isPressDisabled ? undefined : "button"}
        // Pass an empty list to remove the action. React Native would keep the old one if the prop
        // became undefined.
        accessibilityActions={onOpen ? [{ name: "open", label: t("history__actions__more") }] : []}
        onAccessibilityAction={onOpen}
        className={mergeClasses(
          "min-h-16 grow flex-row items-center gap-3 bg-background-main p-4",
          ((isPressed && !isPressDisabled) || isHighlighted) && "bg-background-100",
          className,
        )}
        onPressIn={() => {
          clearTimeout(timer.current);
          setPressed(true);
        }}
        onPressOut={() => {
          timer.current = setTimeout(() => setPressed(false), RELEASE_HIGHLIGHT_DURATION_MS);
        }}
        onPress={handlePress}
      >
        {children}
      </Pressable>
      {onOpen && !isScreenReaderOn && (
        // Invisible button that lets users of a hardware keyboard open the row, because they can't
        // swipe. It ignores touches.
        <Pressable
          aria-label={t("history__actions__more")}
          pointerEvents="none"
          className="absolute top-0 right-0 bottom-0 w-12"
          onPress={onOpen}
        />
      )}
    </>
  );
}
