import { type ReactNode, useEffect, useRef, useState } from "react";
import { Pressable } from "react-native";
import { useTranslation } from "../../../i18n/i18n";
import { mergeClasses } from "../../theme/mergeClasses";
import { useDoubleTapGuard } from "../useDoubleTapGuard";

/** A quick tap is seen, too. */
const RELEASE_DELAY_MS = 100;

interface Props {
  /** Grey also without a finger on it, as while its row is open. */
  isHighlighted: boolean;
  /** No button, and never grey for a finger. */
  isPressDisabled?: boolean;
  className?: string;
  /** In place of a swipe, which a screen reader keeps for itself. */
  onOpen?(): void;
  onPress(): void;
  children: ReactNode;
}

/** The front of a row that can be swiped. */
export function SwipeRowFront(props: Props) {
  const { isHighlighted, isPressDisabled = false, className, onOpen, onPress, children } = props;
  const { t } = useTranslation();
  const [isPressed, setPressed] = useState(false);
  const handlePress = useDoubleTapGuard(onPress);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);
  return (
    <Pressable
      role={isPressDisabled ? undefined : "button"}
      // React Native would keep the action if the property was removed.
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
        timer.current = setTimeout(() => setPressed(false), RELEASE_DELAY_MS);
      }}
      onPress={handlePress}
    >
      {children}
    </Pressable>
  );
}
