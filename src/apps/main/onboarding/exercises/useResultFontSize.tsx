import { useState } from "react";
import { View } from "react-native";
import { Text } from "../../../../ui/controls/Text";
import { ContentFade } from "../../../../ui/page/ContentFade";

/** Font sizes for the dictated text, in descending order. */
const RESULT_FONT_SIZES = [
  { className: "text-md leading-xl", lineHeight: 24 },
  { className: "text-[15px] leading-[20px]", lineHeight: 20 },
  { className: "text-[14px] leading-[18px]", lineHeight: 18 },
  { className: "text-[12px] leading-[15px]", lineHeight: 15 },
] as const;
const [LARGEST_FONT_SIZE] = RESULT_FONT_SIZES;
const SMALLEST_FONT_SIZE = RESULT_FONT_SIZES[3];

export const RESULT_FADE_HEIGHT = 32;

/**
 * Chooses the largest font size at which the whole text fits into the text field. The caller must
 * render `overlay` on top of the text field. The overlay measures the field and the text. If the
 * text is too long even at the smallest size, the overlay fades it out at the bottom to show that
 * it can be scrolled.
 */
export function useResultFontSize(text: string, padding: number) {
  const [boxHeight, setBoxHeight] = useState(Number.POSITIVE_INFINITY);
  const [textHeight, setTextHeight] = useState(0);
  const lineCount = textHeight / LARGEST_FONT_SIZE.lineHeight;
  const size = RESULT_FONT_SIZES.find(
    ({ lineHeight }) => lineCount * lineHeight + 2 * padding <= boxHeight,
  );
  const overlay = (
    <View
      pointerEvents="none"
      className="absolute inset-0 overflow-hidden"
      onLayout={({ nativeEvent }) => setBoxHeight(nativeEvent.layout.height)}
    >
      <View
        aria-hidden
        className="absolute inset-x-4 opacity-0"
        onLayout={({ nativeEvent }) => setTextHeight(nativeEvent.layout.height)}
      >
        <Text className={LARGEST_FONT_SIZE.className}>{text}</Text>
      </View>
      {!size && (
        <View className="absolute inset-x-0 bottom-0" style={{ height: RESULT_FADE_HEIGHT }}>
          <ContentFade />
        </View>
      )}
    </View>
  );
  return { className: (size ?? SMALLEST_FONT_SIZE).className, isCut: !size, overlay };
}
