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

/** How far the disc has to come down before a release counts. */
const NEEDED = 64;
/** A finger moves farther than the disc. */
const RESISTANCE = 0.5;
/** Until then it may still become a tap. */
const SLOP = 8;

/** Pulled down at its top, a list asks for fresh rows; a disc follows the finger and turns until they are there. */
export default function RefreshControl(props: Props): ReactNode {
  const { refreshing, onRefresh, enabled = true, colors, progressViewOffset = 0 } = props;
  const box = useRef<HTMLElement>(null);
  const start = useRef({ x: 0, y: 0 });
  const [pulled, setPulled] = useState<number | null>(null);

  useEffect(() => {
    const list = box.current?.firstElementChild as HTMLElement;
    // At the top the browser leaves a finger on its way down to us.
    const update = () => {
      list.style.touchAction = list.scrollTop > 0 ? "" : "pan-x pan-down";
    };
    update();
    list.addEventListener("scroll", update);
    return () => list.removeEventListener("scroll", update);
  }, []);

  const isPulled = ({ nativeEvent: { pageX, pageY } }: TouchEvent) => {
    const [across, down] = [Math.abs(pageX - start.current.x), pageY - start.current.y];
    const isAtTop = (box.current?.firstElementChild?.scrollTop ?? 0) <= 0;
    return enabled && !refreshing && isAtTop && down > SLOP && down > across;
  };
  const release = () => {
    if ((pulled ?? 0) >= NEEDED) onRefresh?.();
    setPulled(null);
  };

  const place = refreshing ? NEEDED : Math.min(pulled ?? 0, NEEDED * 1.4);
  const look = {
    ...DISC,
    top: progressViewOffset - 48,
    transform: `translateY(${place}px) rotate(${place * 4}deg) scale(${place > 0 ? 1 : 0.6})`,
    opacity: place > 0 ? 1 : 0,
    transition: pulled === null ? "transform 0.2s, opacity 0.2s" : undefined,
  };
  return (
    <View
      ref={box}
      style={[props.style, { overflow: "hidden" }]}
      onStartShouldSetResponderCapture={({ nativeEvent }: TouchEvent) => {
        start.current = { x: nativeEvent.pageX, y: nativeEvent.pageY };
        return false;
      }}
      onMoveShouldSetResponderCapture={isPulled}
      onResponderMove={({ nativeEvent }: TouchEvent) =>
        setPulled(Math.max(0, (nativeEvent.pageY - start.current.y - SLOP) * RESISTANCE))
      }
      onResponderRelease={release}
      onResponderTerminate={() => setPulled(null)}
    >
      {props.children}
      <div style={look} role="progressbar" aria-hidden={!refreshing}>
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

const DISC = {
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
