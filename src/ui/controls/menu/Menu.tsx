import { type ReactElement, type ReactNode, type Ref, useEffect, useRef, useState } from "react";
import {
  Animated,
  AppState,
  type StyleProp,
  useWindowDimensions,
  View,
  type ViewStyle,
} from "react-native";
import { useLatestRef } from "../../hooks/useLatestRef";
import { OutsideArea } from "../../overlays/OutsideArea";
import { OverlayWindow } from "../../overlays/OverlayWindow";
import { mergeClasses } from "../../theme/mergeClasses";
import { FLOATING_SHADOW } from "../../theme/shadow";
import { MenuCloseProvider } from "./menuClose";

interface TriggerProps {
  ref: Ref<View>;
  onPress(): void;
  "aria-expanded": boolean;
}

interface Props {
  /** Draws the control that opens the menu: give these props to it. */
  trigger(props: TriggerProps): ReactElement;
  /** Which side of the trigger the card lies on, and which edge it shares with it. */
  placement?: `${"top" | "bottom"} ${"left" | "right"}`;
  /** From the trigger, in points. */
  offset?: number;
  /** When given, the menu shows exactly this. */
  isOpen?: boolean;
  onOpen?(): void;
  onClose?(): void;
  className?: string;
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
}

const MOVE = 100;
/** From the screen's edges. */
const MARGIN = 8;

/** A small card of `MenuItem`s that grows out of its trigger. */
export function Menu(props: Props) {
  const { trigger, className, style, children } = props;
  const { isOpen, open, close } = useOpen(props);
  const button = useRef<View>(null);
  const [place, setPlace] = useState<ViewStyle>({});
  const window = useWindowDimensions();

  const measure = () =>
    button.current?.measureInWindow((x, y, width, height) => {
      const { placement = "bottom left", offset = 0 } = props;
      const [side, edge] = placement.split(" ");
      setPlace({
        transformOrigin: `${side === "bottom" ? "top" : "bottom"} ${edge}`,
        ...(side === "bottom"
          ? { top: y + height + offset }
          : { bottom: window.height - y + offset }),
        ...(edge === "left"
          ? { left: Math.max(MARGIN, x) }
          : { right: Math.max(MARGIN, window.width - x - width) }),
      });
      open();
    });

  return (
    <>
      {trigger({ ref: button, onPress: measure, "aria-expanded": isOpen })}
      <OverlayWindow isOpen={isOpen} duration={MOVE} onRequestClose={close}>
        {(progress) => (
          <MenuCloseProvider value={close}>
            <OutsideArea className="absolute inset-0" onPress={close} />
            <Animated.View
              style={{
                position: "absolute",
                maxWidth: window.width - 2 * MARGIN,
                ...place,
                opacity: progress,
                transform: [{ scale: progress.interpolate(GROWING) }],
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

const GROWING = { inputRange: [0, 1], outputRange: [0.8, 1] };

function useOpen(props: Props) {
  const [isOwnOpen, setOwnOpen] = useState(false);
  const latest = useLatestRef(props);
  const [handlers] = useState(() => ({
    open() {
      setOwnOpen(true);
      latest.current.onOpen?.();
    },
    close() {
      setOwnOpen(false);
      latest.current.onClose?.();
    },
  }));
  useEffect(() => {
    const subscription = AppState.addEventListener("change", (state) => {
      if (state === "background") handlers.close();
    });
    return () => subscription.remove();
  }, [handlers]);
  return { isOpen: props.isOpen ?? isOwnOpen, ...handlers };
}
