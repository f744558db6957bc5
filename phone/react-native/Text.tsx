/** @jsxImportSource react */
import { type ReactNode, type Ref, useImperativeHandle, useLayoutEffect, useRef } from "react";
import { Text as WebText } from "react-native-web";
import { isFingerOverTarget, type ResponderEvent } from "./PressResponder";

interface Props {
  adjustsFontSizeToFit?: boolean;
  /** Minimum scale to which the text can shrink before it is truncated. */
  minimumFontScale?: number;
  ellipsizeMode?: "head" | "middle" | "tail" | "clip";
  children?: ReactNode;
  style?: unknown;
  ref?: Ref<HTMLElement>;
  onPress?(event: ResponderEvent): void;
}

/**
 * React Native's `Text`. Unlike the version in react-native-web, it can shrink to fit, and it can
 * be truncated at its start.
 */
export function Text({ adjustsFontSizeToFit, ellipsizeMode, ...textProps }: Props): ReactNode {
  const props = withPressHandlers(textProps);
  if (adjustsFontSizeToFit) return <ShrinkToFitText {...props} />;
  if (ellipsizeMode !== "head") return <WebText {...props} />;
  return (
    <WebText {...props} style={[props.style, TRUNCATE_START_STYLE]}>
      <bdi>{props.children}</bdi>
    </WebText>
  );
}

/**
 * Makes the text respond to touches, the Enter key and screen readers. Other clicks are ignored,
 * because the touch has already been handled.
 */
function withPressHandlers({ onPress, ...props }: Props) {
  if (!onPress) return props;
  return {
    ...props,
    onPress: (event: ResponderEvent) => event.nativeEvent.detail === 0 && onPress(event),
    onKeyDown: (event: ResponderEvent & { key: string }) => event.key === "Enter" && onPress(event),
    onStartShouldSetResponder: () => true,
    onResponderRelease: (event: ResponderEvent) => isFingerOverTarget(event) && onPress(event),
  };
}

/**
 * Truncates text at its start. Browsers put the ellipsis at the end of a line, which is on the left
 * in right-to-left text.
 */
const TRUNCATE_START_STYLE = { direction: "rtl" };

const ZOOM_STEP = 0.04;

function ShrinkToFitText({ ref: outerRef, minimumFontScale = 0.4, ...props }: Props): ReactNode {
  const ref = useRef<HTMLElement>(null);
  useImperativeHandle(outerRef, () => ref.current as HTMLElement);
  useLayoutEffect(() => {
    const element = ref.current;
    if (!element) return;
    const shrinkToFit = () => {
      // Change the style only if necessary. With many texts on a page, each change would cause
      // another layout.
      if (element.style.zoom) element.style.zoom = "";
      for (
        let zoom = 1 - ZOOM_STEP;
        zoom > minimumFontScale && isTruncated(element);
        zoom -= ZOOM_STEP
      ) {
        element.style.zoom = String(zoom);
      }
    };
    shrinkToFit();
    const observer = new ResizeObserver(shrinkToFit);
    observer.observe(element);
    return () => observer.disconnect();
  });
  return <WebText {...props} ref={ref} />;
}

function isTruncated(element: HTMLElement): boolean {
  const contentRange = document.createRange();
  contentRange.selectNodeContents(element);
  const { fontSize, paddingLeft, paddingRight } = getComputedStyle(element);
  const padding = Number.parseFloat(paddingLeft) + Number.parseFloat(paddingRight);
  const availableWidth = element.getBoundingClientRect().width - padding * element.currentCSSZoom;
  // Don't use `scrollWidth`, because it is rounded to whole pixels. Even a fraction of a pixel too
  // much causes an ellipsis.
  const excessWidth = contentRange.getBoundingClientRect().width - availableWidth;
  // With a small line height, letters extend a few pixels beyond the element. Only a larger excess
  // means that the text has too many lines.
  const letterHeight = Number.parseFloat(fontSize);
  return excessWidth > 0.05 || element.scrollHeight > element.clientHeight + letterHeight / 2;
}
