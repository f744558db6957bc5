import { type ReactNode, useEffect, useRef, useState } from "react";
import { Animated, View } from "react-native";
import { getMotionDuration } from "../../../../ui/motion";

const SLIDE_DURATION_MS = 280;

interface SlidingPagesProps {
  isSecondVisible: boolean;
  children: [first: ReactNode, second: ReactNode];
}

/** Displays one of two pages. When `isSecondVisible` changes, slides to the other page. */
export function SlidingPages({ isSecondVisible, children }: SlidingPagesProps) {
  const [width, setWidth] = useState(0);
  const position = useRef(new Animated.Value(isSecondVisible ? 1 : 0)).current;
  useEffect(() => {
    const toValue = isSecondVisible ? 1 : 0;
    const duration = getMotionDuration(SLIDE_DURATION_MS);
    Animated.timing(position, { toValue, duration, useNativeDriver: true }).start();
  }, [isSecondVisible, position]);
  const translateX = position.interpolate({ inputRange: [0, 1], outputRange: [0, -width] });
  return (
    <View
      className="overflow-hidden"
      onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
    >
      {width > 0 && (
        <Animated.View
          style={{ flexDirection: "row", width: 2 * width, transform: [{ translateX }] }}
        >
          {children.map((page, index) => (
            <View key={index === 0 ? "first" : "second"} style={{ width }}>
              {page}
            </View>
          ))}
        </Animated.View>
      )}
    </View>
  );
}
