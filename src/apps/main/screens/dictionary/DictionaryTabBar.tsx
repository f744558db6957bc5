import { useId, useState } from "react";
import { ScrollView, View } from "react-native";
import Svg, { Defs, LinearGradient, Rect, Stop } from "react-native-svg";
import { useTranslation } from "../../../../i18n/i18n";
import { Text } from "../../../../ui/controls/Text";
import { Touchable } from "../../../../ui/controls/Touchable";
import { mergeClasses } from "../../../../ui/theme/mergeClasses";
import { getPaletteColor } from "../../../../ui/theme/palettes";
import type { WordFilter } from "./filterWords";
import { WordIcon } from "./WordIcon";

interface Props {
  activeTab: WordFilter;
  onTabChange(filter: WordFilter): void;
}

const DICTIONARY_TABS = [
  { filter: "all", titleKey: "dictionary__tab__all" },
  { filter: "auto", titleKey: "dictionary__tab__auto_added" },
  { filter: "manually", titleKey: "dictionary__tab__manually_added" },
] as const;

export function DictionaryTabBar({ activeTab, onTabChange }: Props) {
  const { t } = useTranslation();
  const [width, setWidth] = useState(0);
  const [contentWidth, setContentWidth] = useState(0);
  const isScrollable = contentWidth > width;
  return (
    <View className="mx-4 mt-1 mb-3 overflow-hidden rounded-full bg-background-100">
      <ScrollView
        horizontal
        role="tablist"
        scrollEnabled={isScrollable}
        showsHorizontalScrollIndicator={false}
        onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
      >
        <View
          className="flex-row gap-1 p-1"
          onLayout={({ nativeEvent }) => setContentWidth(nativeEvent.layout.width)}
        >
          {DICTIONARY_TABS.map(({ filter, titleKey }) => (
            <Touchable
              key={filter}
              role="tab"
              aria-selected={filter === activeTab}
              hitSlop={{ top: 4, bottom: 4 }}
              className={mergeClasses(
                "h-8 min-w-11 flex-row items-center justify-center gap-1 rounded-full px-3",
                filter === activeTab && "bg-background-main",
              )}
              onPress={() => onTabChange(filter)}
            >
              {filter !== "all" && <WordIcon isAutoAdded={filter === "auto"} />}
              <Text className="text-sm text-typography-primary">{t(titleKey)}</Text>
            </Touchable>
          ))}
        </View>
        {isScrollable && <View style={{ width: 10 }} />}
      </ScrollView>
      {isScrollable && <EdgeFade />}
    </View>
  );
}

/** Fades out the right edge, to show that the tabs can be scrolled. */
function EdgeFade() {
  const id = useId();
  const backgroundColor = getPaletteColor("background", 100);
  return (
    <Svg
      pointerEvents="none"
      style={{ position: "absolute", top: 0, right: 0 }}
      width={40}
      height="100%"
    >
      <Defs>
        <LinearGradient id={id} x1="0" y1="0" x2="1" y2="0">
          <Stop offset="0" stopColor={backgroundColor} stopOpacity="0" />
          <Stop offset="1" stopColor={backgroundColor} stopOpacity="1" />
        </LinearGradient>
      </Defs>
      <Rect width="100%" height="100%" fill={`url(#${id})`} />
    </Svg>
  );
}
