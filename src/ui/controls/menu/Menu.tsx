import { type ReactElement, type ReactNode, type Ref, useEffect, useRef, useState } from "react";
import {
  type AccessibilityActionInfo,
  Animated,
  AppState,
  type StyleProp,
  useWindowDimensions,
  View,
  type ViewStyle,
} from "react-native";
import { useLatestRef } from "../../hooks/useLatestRef";
import { DismissArea } from "../../overlays/DismissArea";
import { OverlayWindow } from "../../overlays/OverlayWindow";
import { mergeClasses } from "../../theme/mergeClasses";
import { FLOATING_SHADOW } from "../../theme/shadow";
import { MenuCloseProvider } from "./menuCloseContext";

interface MenuTriggerProps {
  ref: Ref<View>;
  onPress(): void;
  "aria-expanded": boolean;
  accessibilityActions: AccessibilityActionInfo[];
  onAccessibilityAction(): void;
}

interface Props {
  /** Renders the control that opens the menu. Must pass all of the given props to that control. */
  trigger(props: MenuTriggerProps): ReactElement;
  /**
   * Side of the trigger on which the menu opens, followed by the edge that the menu shares with the
   * trigger.
   */
  placement?: `${"top" | "bottom"} ${"left" | "right"}`;
  /** Distance between the trigger and the menu, in points. */
  offset?: number;
  /** Makes the menu a controlled component: only this prop determines whether it is open. */
  isOpen?: boolean;
  onOpen?(): void;
  onClose?(): void;
  className?: string;
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
}

const ANIMATION_DURATION_MS = 100;
/** Minimum distance from the edges of the screen, in points. */
const SCREEN_MARGIN = 8;

/** Popup menu of `MenuItem`s that opens next to its trigger. */
export function Menu(props: Props) {
  const { trigger, className, style, children } = props;
  const { isOpen, open, close } = useMenuState(props);
  const triggerRef = useRef<View>(null);
  const [position, setPosition] = useState<ViewStyle>({});
  const window = useWindowDimensions();

  const openAtTrigger = () =>
    triggerRef.current?.measureInWindow((x, y, width, height) => {
      const { placement = "bottom left", offset = 0 } = props;
      const [side, edge] = placement.split(" ");
      setPosition({
        transformOrigin: `${side === "bottom" ? "top" : "bottom"} ${edge}`,
        ...(side === "bottom"
          ? { top: y + height + offset }
          : { bottom: window.height - y + offset }),
        ...(edge === "left"
          ? { left: Math.max(SCREEN_MARGIN, x) }
          : { right: Math.max(SCREEN_MARGIN, window.width - x - width) }),
      });
      open();
    });

  return (
    <>
      {trigger({
        ref: triggerRef,
        onPress: openAtTrigger,
        "aria-expanded": isOpen,
        // Android offers an "Expand" action for elements with `aria-expanded`. React Native doesn't
        // implement this action, so the app has to open the menu.
        accessibilityActions: [{ name: "expand" }],
        onAccessibilityAction: openAtTrigger,
      })}
      <OverlayWindow isOpen={isOpen} duration={ANIMATION_DURATION_MS} onRequestClose={close}>
        {(progress) => (
          <MenuCloseProvider value={close}>
            <DismissArea className="absolute inset-0" onPress={close} />
            <Animated.View
              style={{
                position: "absolute",
                maxWidth: window.width - 2 * SCREEN_MARGIN,
                ...position,
                opacity: progress,
                transform: [{ scale: progress.interpolate(OPENING_SCALE) }],
              }}
            >
              <View
                role="menu"
                className={mergeClasses(
                  "rounded-xl border border-outline-100 bg-background-0 p-1",
                  className,
                )}
                style={[FLOATING_SHADOW, style]}
              >
                {children}
              </View>
            </Animated.View>
          </MenuCloseProvider>
        )}
      </OverlayWindow>
    </>
  );
}

const OPENING_SCALE = { inputRange: [0, 1], outputRange: [0.8, 1] };

function useMenuState(props: Props) {
  const [isUncontrolledOpen, setUncontrolledOpen] = useState(false);
  const latestProps = useLatestRef(props);
  const [handlers] = useState(() => ({
    open() {
      setUncontrolledOpen(true);
      latestProps.current.onOpen?.();
    },
    close() {
      setUncontrolledOpen(false);
      latestProps.current.onClose?.();
    },
  }));
  useEffect(() => {
    const subscription = AppState.addEventListener("change", (state) => {
      if (state === "background") handlers.close();
    });
    return () => subscription.remove();
  }, [handlers]);
  return { isOpen: props.isOpen ?? isUncontrolledOpen, ...handlers };
}
