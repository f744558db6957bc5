/** @jsxImportSource react */
import { type ReactNode, useEffect, useRef, useState } from "react";
import { View } from "react-native-web";

interface Props {
  refreshing: boolean;
  onRefresh?: () => void;
  enabled?: boolean;
  colors?: string[];
  progressViewOffset?: number;
  style?: unknown;
  /** The scroll view that can be pulled. */
  children?: ReactNode;
}

interface TouchEvent {
  nativeEvent: { pageX: number; pageY: number };
}

/** Pull-to-refresh threshold, in layout points. */
const REFRESH_DISTANCE = 64;
/** The progress indicator moves half as far as the finger. */
const PULL_RESISTANCE = 0.5;
/** Maximum movement of a touch that still counts as a tap, in layout points. */
const TOUCH_SLOP = 8;

/**
 * Refreshes a list when the user pulls it down from the top. A progress indicator follows the
 * finger and spins until the new data has loaded.
 */
export default function RefreshControl(props: Props): ReactNode {
  const { refreshing, onRefresh, enabled = true, colors, progressViewOffset = 0 } = props;
  const containerRef = useRef<HTMLElement>(null);
  const touchStartRef = useRef({ x: 0, y: 0 });
  const [pullDistance, setPullDistance] = useState<number | null>(null);

  useEffect(() => {
    const list = containerRef.current?.firstElementChild as HTMLElement;
    // At the top of the list, don't let the browser handle downward movements, because they start a
    // refresh.
    const updateTouchAction = () => {
      list.style.touchAction = list.scrollTop > 0 ? "" : "pan-x pan-down";
    };
    updateTouchAction();
    list.addEventListener("scroll", updateTouchAction);
    return () => list.removeEventListener("scroll", updateTouchAction);
  }, []);

  const isPullingDown = ({ nativeEvent: { pageX, pageY } }: TouchEvent) => {
    const [horizontalDistance, verticalDistance] = [
      Math.abs(pageX - touchStartRef.current.x),
      pageY - touchStartRef.current.y,
    ];
    const isAtTop = (containerRef.current?.firstElementChild?.scrollTop ?? 0) <= 0;
    return (
      enabled &&
      !refreshing &&
      isAtTop &&
      verticalDistance > TOUCH_SLOP &&
      verticalDistance > horizontalDistance
    );
  };
  const handleRelease = () => {
    if ((pullDistance ?? 0) >= REFRESH_DISTANCE) onRefresh?.();
    setPullDistance(null);
  };

  const discOffset = refreshing
    ? REFRESH_DISTANCE
    : Math.min(pullDistance ?? 0, REFRESH_DISTANCE * 1.4);
  const discStyle = {
    ...DISC_STYLE,
    top: progressViewOffset - 48,
    transform: `translateY(${discOffset}px) rotate(${discOffset * 4}deg) scale(${discOffset > 0 ? 1 : 0.6})`,
    opacity: discOffset > 0 ? 1 : 0,
    transition: pullDistance === null ? "transform 0.2s, opacity 0.2s" : undefined,
  };
  return (
    <View
      ref={containerRef}
      style={[props.style, { overflow: "hidden" }]}
      onStartShouldSetResponderCapture={({ nativeEvent }: TouchEvent) => {
        touchStartRef.current = { x: nativeEvent.pageX, y: nativeEvent.pageY };
        return false;
      }}
      onMoveShouldSetResponderCapture={isPullingDown}
      onResponderMove={({ nativeEvent }: TouchEvent) =>
        setPullDistance(
          Math.max(0, (nativeEvent.pageY - touchStartRef.current.y - TOUCH_SLOP) * PULL_RESISTANCE),
        )
      }
      onResponderRelease={handleRelease}
      onResponderTerminate={() => setPullDistance(null)}
    >
      {props.children}
      <div style={discStyle} role="progressbar" aria-hidden={!refreshing}>
        <svg width="20" height="20" viewBox="0 0 20 20" fill="none" aria-hidden="true">
          <circle
            cx="10"
            cy="10"
            r="7.5"
            stroke={colors?.[0] ?? "#111"}
            strokeWidth="2.4"
            strokeDasharray="34 14"
          >
            {refreshing && (
              <animateTransform
                attributeName="transform"
                type="rotate"
                from="0 10 10"
                to="360 10 10"
                dur="0.9s"
                repeatCount="indefinite"
              />
            )}
          </circle>
        </svg>
      </div>
    </View>
  );
}

const DISC_STYLE = {
  position: "absolute",
  left: "calc(50% - 20px)",
  display: "grid",
  placeItems: "center",
  width: 40,
  height: 40,
  borderRadius: 20,
  backgroundColor: "#fff",
  boxShadow: "0 1px 6px rgb(0 0 0 / 22%)",
  pointerEvents: "none",
} as const;
