import WebPressResponder from "react-native-web/dist/modules/usePressEvents/PressResponder";

/** How far outside the element a finger can be lifted and still press it, as on Android. */
const PRESS_RETENTION_OFFSET = { left: 20, top: 20, right: 20, bottom: 30 };
const LONG_PRESS_DELAY_MS = 500;

interface PressConfig {
  disabled?: boolean;
  delayPressStart?: number;
  delayLongPress?: number;
  onPress?: (event: unknown) => void;
  [other: string]: unknown;
}

interface KeyEvent {
  key: string;
  target: Element;
  currentTarget: Element;
  preventDefault(): void;
  stopPropagation(): void;
}

/** Elements for which the browser itself turns a key press into a click. */
const NATIVELY_PRESSABLE_TAGS = /^(A|BUTTON)$/;

export interface ResponderEvent {
  currentTarget: Element;
  nativeEvent: { changedTouches?: { pageX: number; pageY: number }[]; detail?: number };
}

/**
 * Replaces a class of react-native-web that waits for the browser's click. This class handles a
 * press as soon as the finger is lifted, even while another finger is touching the screen.
 */
export default class PressResponder extends WebPressResponder {
  declare _config: PressConfig;
  declare _longPressDispatched: boolean;

  override configure(config: PressConfig): void {
    super.configure({
      ...config,
      delayPressStart: config.delayPressStart ?? 0,
      delayLongPress: config.delayLongPress ?? LONG_PRESS_DELAY_MS,
    });
  }

  override _createEventHandlers() {
    const handlers = super._createEventHandlers();
    return {
      ...handlers,
      onResponderRelease: (event: ResponderEvent) => {
        handlers.onResponderRelease(event);
        const { disabled, onPress } = this._config;
        if (!disabled && !this._longPressDispatched && isFingerOverTarget(event)) onPress?.(event);
      },
      // Space and Enter press any focused element. In react-native-web, they would press only
      // buttons.
      onKeyDown: (event: KeyEvent) => {
        const { key, target, currentTarget } = event;
        const isPress = key === " " || key === "Enter";
        if (!isPress || target !== currentTarget || NATIVELY_PRESSABLE_TAGS.test(target.tagName)) {
          handlers.onKeyDown(event);
          return;
        }
        event.preventDefault();
        event.stopPropagation();
        if (!this._config.disabled) this._config.onPress?.(event);
      },
      // Handle only clicks whose `detail` is 0. They come from a screen reader or a key, and not
      // from a touch or a mouse.
      onClick: (event: ResponderEvent & { stopPropagation(): void }) => {
        if (event.nativeEvent.detail === 0) handlers.onClick(event);
        else event.stopPropagation();
      },
    };
  }
}

export function isFingerOverTarget({ currentTarget, nativeEvent }: ResponderEvent): boolean {
  const touch = nativeEvent.changedTouches?.[0];
  if (!touch) return true;
  const rect = currentTarget.getBoundingClientRect();
  return (
    touch.pageX >= rect.left - PRESS_RETENTION_OFFSET.left &&
    touch.pageX <= rect.right + PRESS_RETENTION_OFFSET.right &&
    touch.pageY >= rect.top - PRESS_RETENTION_OFFSET.top &&
    touch.pageY <= rect.bottom + PRESS_RETENTION_OFFSET.bottom
  );
}
