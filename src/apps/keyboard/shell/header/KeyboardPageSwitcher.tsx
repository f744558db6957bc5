import { memo, useCallback, useEffect, useMemo, useRef, useState } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import Svg, { Defs, LinearGradient, Rect, Stop } from "react-native-svg";
import type { KeyboardAppEntry } from "../../../../foundation/native/stored/KeyboardSettings";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { useTranslation } from "../../../../i18n/i18n";
import { getInputMethodNames } from "../../../../input-methods/getInputMethodNames";
import { useKeyboardSettingsState } from "../../../../input-methods/settings/keyboardSettingsState";
import { triggerKeyboardHaptic } from "../../../../keyboard-engine/haptics";
import { keyboardInputService } from "../../../../keyboard-engine/host/keyboardInputService";
import { TALVORAN_SCHEME } from "../../../../keyboard-engine/talvoranScheme";
import { isDictationActive } from "../../../../services/voice/dictation";
import { Text } from "../../../../ui/controls/Text";
import { KeyboardIcon } from "../../../../ui/icons/KeyboardIcon";
import { useKeyboardColors } from "../../keyboardColors";
import { useGestureInfoState } from "../gestureInfo";
import { KeyboardPressable } from "../KeyboardPressable";
import { useSwipeInfoActions, useSwipeInfoState } from "../swipeInfo";
import { useSwipeTouchLock } from "../useSwipeTouchLock";
import { getPageLabels } from "./getPageLabels";
import {
  getCenteredScrollPosition,
  getOverflowSides,
  getScrollableSwitcherWidth,
  getVisiblePageCount,
  ITEM_GAP,
  ITEM_HEIGHT,
  ITEM_WIDTH,
  type ScrollPosition,
  SWITCHER_HEIGHT,
  SWITCHER_PADDING,
} from "./switcherLayout";

const NO_OVERFLOW = { left: false, right: false };

/**
 * Row with one item per keyboard page. It highlights the current page. Tapping an item opens its
 * page.
 */
export function KeyboardPageSwitcher() {
  const entries = useKeyboardSettingsState((state) => state.entries);
  const currentIndex = useSwipeInfoState((state) => state.currentIndex);
  const visiblePageCount = getVisiblePageCount(
    useGestureInfoState((state) => state.containerWidth),
  );
  const { touchLockHandlers } = useSwipeTouchLock();
  const colors = useKeyboardColors();
  const labels = useMemo(() => getPageLabels(entries), [entries]);
  const canScroll = entries.length > visiblePageCount;
  const scrollState = usePageSwitcherScroll(
    currentIndex,
    entries.length,
    visiblePageCount,
    canScroll,
  );

  return (
    <View
      {...touchLockHandlers}
      style={[
        styles.pill,
        { backgroundColor: colors.pageSwitcher, opacity: scrollState.isPositioned ? 1 : 0 },
        canScroll && { width: getScrollableSwitcherWidth(visiblePageCount) },
      ]}
    >
      <ScrollView
        ref={scrollState.scrollViewRef}
        horizontal
        bounces={false}
        overScrollMode="never"
        scrollEnabled={canScroll}
        scrollEventThrottle={16}
        showsHorizontalScrollIndicator={false}
        contentContainerStyle={styles.items}
        onLayout={scrollState.onLayout}
        onScroll={({ nativeEvent: { contentOffset, contentSize, layoutMeasurement } }) =>
          scrollState.onScroll({
            offset: contentOffset.x,
            maxOffset: Math.max(contentSize.width - layoutMeasurement.width, 0),
          })
        }
      >
        {entries.map((entry, index) => (
          <SwitcherItem
            key={entry.id}
            index={index}
            entry={entry}
            label={labels[index]}
            isSelected={index === currentIndex}
          />
        ))}
        {entries.length <= 1 && <AddKeyboardButton />}
      </ScrollView>
      {scrollState.overflowSides.left && <EdgeFade color={colors.pageSwitcher} />}
      {scrollState.overflowSides.right && <EdgeFade color={colors.pageSwitcher} isRight />}
    </View>
  );
}

function usePageSwitcherScroll(
  currentPage: number,
  pageCount: number,
  visiblePageCount: number,
  canScroll: boolean,
) {
  const scrollViewRef = useRef<ScrollView>(null);
  const [isLaidOut, setLaidOut] = useState(false);
  const [isPositioned, setPositioned] = useState(false);
  const [overflowSides, setOverflowSides] = useState(NO_OVERFLOW);

  const onScroll = useCallback(
    (position: ScrollPosition) => {
      const nextSides = canScroll ? getOverflowSides(position, visiblePageCount) : NO_OVERFLOW;
      setOverflowSides((current) =>
        current.left === nextSides.left && current.right === nextSides.right ? current : nextSides,
      );
    },
    [canScroll, visiblePageCount],
  );
  const scrollToCurrentPage = useCallback(
    (animated: boolean) => {
      const position = getCenteredScrollPosition(currentPage, pageCount, visiblePageCount);
      if (canScroll) scrollViewRef.current?.scrollTo({ x: position.offset, animated });
      onScroll(position);
    },
    [currentPage, pageCount, visiblePageCount, canScroll, onScroll],
  );
  useEffect(() => {
    if (isLaidOut) scrollToCurrentPage(true);
  }, [isLaidOut, scrollToCurrentPage]);
  // Show the switcher only after it has scrolled to the current page.
  useEffect(() => {
    if (!isLaidOut) return;
    const frameId = requestAnimationFrame(() => setPositioned(true));
    return () => cancelAnimationFrame(frameId);
  }, [isLaidOut]);

  const onLayout = () => {
    scrollToCurrentPage(false);
    setLaidOut(true);
  };
  return {
    scrollViewRef,
    overflowSides,
    isPositioned: isPositioned || !canScroll,
    onLayout,
    onScroll,
  };
}

interface SwitcherItemProps {
  index: number;
  entry: KeyboardAppEntry;
  /** Label of the item. Undefined for the voice page, which has an icon instead. */
  label: string | undefined;
  isSelected: boolean;
}

const SwitcherItem = memo(function SwitcherItem({
  index,
  entry,
  label,
  isSelected,
}: SwitcherItemProps) {
  const { t } = useTranslation();
  const colors = useKeyboardColors();
  const { navigateToPage } = useSwipeInfoActions();
  const goToPage = () => {
    // Stay on the voice page during a dictation, because only this page has the button that stops
    // the recording.
    if (isDictationActive()) return;
    triggerKeyboardHaptic();
    navigateToPage(index);
  };
  const names = entry.type === "voice" ? [t("common__voice")] : getInputMethodNames(entry, t);
  return (
    <KeyboardPressable
      role="tab"
      accessibilityLabel={names.filter(Boolean).join(", ")}
      aria-selected={isSelected}
      testID={`page-${index}`}
      onPress={goToPage}
      style={({ pressed }) => [
        styles.item,
        isSelected && { backgroundColor: colors.selectedPage },
        pressed && styles.pressed,
      ]}
    >
      {label === undefined ? (
        <KeyboardIcon name="wave" width={24} height={24} color={colors.text} />
      ) : (
        <Text
          numberOfLines={1}
          style={[styles.label, { color: isSelected ? colors.text : colors.tertiaryText }]}
        >
          {label}
        </Text>
      )}
    </KeyboardPressable>
  );
});

/** Opens the main app's keyboard settings, where the user can add keyboards. */
function AddKeyboardButton() {
  const { t } = useTranslation();
  const { secondaryText } = useKeyboardColors();
  const openSettings = () => {
    triggerKeyboardHaptic();
    fireAndForget(keyboardInputService.openURL(TALVORAN_SCHEME.KEYBOARD_SETTINGS));
  };
  return (
    <KeyboardPressable
      role="button"
      testID="add-keyboard"
      accessibilityLabel={t("common__add_keyboard")}
      onPress={openSettings}
      style={({ pressed }) => [styles.item, styles.add, pressed && styles.pressed]}
    >
      <KeyboardIcon name="add" width={18} height={18} color={secondaryText} />
    </KeyboardPressable>
  );
}

/** Gradient at one end of the row. Indicates that the row can be scrolled further. */
function EdgeFade({ color, isRight = false }: { color: string; isRight?: boolean }) {
  const id = isRight ? "fade-right" : "fade-left";
  const [outerX, innerX] = isRight ? [1, 0] : [0, 1];
  return (
    <View pointerEvents="none" style={[styles.fade, isRight ? styles.right : styles.left]}>
      <Svg width={FADE_WIDTH} height={SWITCHER_HEIGHT}>
        <Defs>
          <LinearGradient id={id} x1={outerX} x2={innerX} y1={0} y2={0}>
            <Stop offset={0} stopColor={color} />
            <Stop offset={1 / 3} stopColor={color} />
            <Stop offset={2 / 3} stopColor={color} stopOpacity={0.5} />
            <Stop offset={1} stopColor={color} stopOpacity={0} />
          </LinearGradient>
        </Defs>
        <Rect width={FADE_WIDTH} height={SWITCHER_HEIGHT} fill={`url(#${id})`} />
      </Svg>
    </View>
  );
}

const FADE_WIDTH = 24;

const styles = StyleSheet.create({
  pill: {
    height: SWITCHER_HEIGHT,
    padding: SWITCHER_PADDING,
    borderRadius: SWITCHER_HEIGHT / 2,
    overflow: "hidden",
  },
  items: { gap: ITEM_GAP },
  item: {
    width: ITEM_WIDTH,
    height: ITEM_HEIGHT,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: ITEM_HEIGHT / 2,
  },
  add: { width: 38 },
  pressed: { opacity: 0.6 },
  label: { fontSize: 15, lineHeight: 16, textAlign: "center" },
  fade: { position: "absolute", top: 0, bottom: 0 },
  left: { left: 0 },
  right: { right: 0 },
});
