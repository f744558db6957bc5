/** @jsxImportSource react */
import { type ReactNode, type Ref, useImperativeHandle, useLayoutEffect, useRef } from "react";
import { Text as WebText } from "react-native-web";
import { isFingerOverTarget, type ResponderEvent } from "./PressResponder";

interface Props {
  adjustsFontSizeToFit?: boolean;
  /** How far it may shrink; then it loses its end. */
  minimumFontScale?: number;
  ellipsizeMode?: "head" | "middle" | "tail" | "clip";
  children?: ReactNode;
  style?: unknown;
  ref?: Ref<HTMLElement>;
  onPress?(event: ResponderEvent): void;
}

/** Can shrink until it is whole and lose its beginning, which react-native-web does not know. */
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

/** react-native-web waits for a click, which comes from a screen reader alone. */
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

/** The dots stand where a line ends, and this one ends on the left. */
const TRUNCATE_START_STYLE = { direction: "rtl" };

const ZOOM_STEP = 0.04;

function ShrinkToFitText({ ref: outerRef, minimumFontScale = 0.4, ...props }: Props): ReactNode {
  const ref = useRef<HTMLElement>(null);
  useImperativeHandle(outerRef, () => ref.current as HTMLElement);
  useLayoutEffect(() => {
    const element = ref.current;
    if (!element) return;
    const shrink = () => {
      // Nothing is written for a text that is whole: with many on a page, each would lay it out anew.
      if (element.style.zoom) element.style.zoom = "";
      for (
        let zoom = 1 - ZOOM_STEP;
        zoom > minimumFontScale && isTruncated(element);
        zoom -= ZOOM_STEP
      ) {
        element.style.zoom = String(zoom);
      }
    };
    shrink();
    const observer = new ResizeObserver(shrink);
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
  // A fraction of a point too much is enough for the dots; `scrollWidth` has none.
  const excessWidth = contentRange.getBoundingClientRect().width - availableWidth;
  // Tight lines leave a few points of their letters outside; one line too many is more.
  const letterHeight = Number.parseFloat(fontSize);
  return excessWidth > 0.05 || element.scrollHeight > element.clientHeight + letterHeight / 2;
}
