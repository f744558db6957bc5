import { type ReactNode, useEffect, useRef, useState } from "react";
import { Pressable } from "react-native";
import { useTranslation } from "../../../i18n/i18n";
import { mergeClasses } from "../../theme/mergeClasses";
import { useDoubleTapGuard } from "../useDoubleTapGuard";

/** A quick tap is seen, too. */
const AFTERGLOW = 100;

interface Props {
  /** Grey also without a finger on it, as while its row is open. */
  isHeld: boolean;
  /** No button, and never grey for a finger. */
  isPlain?: boolean;
  className?: string;
  /** In place of a swipe, which a screen reader keeps for itself. */
  open?(): void;
  onPress(): void;
  children: ReactNode;
}

/** The front of a row that can be swiped. */
export function PressedGround(props: Props) {
  const { isHeld, isPlain = false, className, open, onPress, children } = props;
  const { t } = useTranslation();
  const [isPressed, setPressed] = useState(false);
  const press = useDoubleTapGuard(onPress);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);
  return (
    <Pressable
      role={isPlain ? undefined : "button"}
      // React Native would keep the action if the property was removed.
      accessibilityActions={open ? [{ name: "open", label: t("history__actions__more") }] : []}
      onAccessibilityAction={open}
      className={mergeClasses(
        "min-h-16 grow flex-row items-center gap-3 bg-background-main p-4",
        ((isPressed && !isPlain) || isHeld) && "bg-background-100",
        className,
      )}
      onPressIn={() => {
        clearTimeout(timer.current);
        setPressed(true);
      }}
      onPressOut={() => {
        timer.current = setTimeout(() => setPressed(false), AFTERGLOW);
      }}
      onPress={press}
    >
      {children}
    </Pressable>
  );
}
