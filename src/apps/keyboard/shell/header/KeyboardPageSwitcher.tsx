import { memo, useCallback, useEffect, useMemo, useRef, useState } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import Svg, { Defs, LinearGradient, Rect, Stop } from "react-native-svg";
import type { KeyboardAppEntry } from "../../../../foundation/native/stored/KeyboardSettings";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { useTranslation } from "../../../../i18n/i18n";
import { inputMethodNames } from "../../../../input-methods/inputMethodNames";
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
import { pageLabels } from "./pageLabels";
import {
  hiddenEnds,
  ITEM_GAP,
  ITEM_HEIGHT,
  ITEM_WIDTH,
  PILL_HEIGHT,
  PILL_INSET,
  type ScrollPosition,
  scrollingPillWidth,
  scrollToPage,
  visibleSlots,
} from "./switcherLayout";

const NO_ENDS = { left: false, right: false };

/** One item for each page: shows which is in view, and goes to the one that is tapped. */
export function KeyboardPageSwitcher() {
  const entries = useKeyboardSettingsState((state) => state.entries);
  const currentIndex = useSwipeInfoState((state) => state.currentIndex);
  const slots = visibleSlots(useGestureInfoState((state) => state.containerWidth));
  const { touchLockHandlers } = useSwipeTouchLock();
  const colors = useKeyboardColors();
  const labels = useMemo(() => pageLabels(entries), [entries]);
  const canScroll = entries.length > slots;
  const scroll = useSwitcherScroll(currentIndex, entries.length, slots, canScroll);

  return (
    <View
      {...touchLockHandlers}
      style={[
        styles.pill,
        { backgroundColor: colors.switcher, opacity: scroll.isPlaced ? 1 : 0 },
        canScroll && { width: scrollingPillWidth(slots) },
      ]}
    >
      <ScrollView
        ref={scroll.view}
        horizontal
        bounces={false}
        overScrollMode="never"
        scrollEnabled={canScroll}
        scrollEventThrottle={16}
        showsHorizontalScrollIndicator={false}
        contentContainerStyle={styles.items}
        onLayout={scroll.onLayout}
        onScroll={({ nativeEvent: { contentOffset, contentSize, layoutMeasurement } }) =>
          scroll.onScroll({
            offset: contentOffset.x,
            largestOffset: Math.max(contentSize.width - layoutMeasurement.width, 0),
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
        {entries.length <= 1 && <AddButton />}
      </ScrollView>
      {scroll.ends.left && <Fade color={colors.switcher} />}
      {scroll.ends.right && <Fade color={colors.switcher} isRight />}
    </View>
  );
}

function useSwitcherScroll(page: number, pageCount: number, slots: number, canScroll: boolean) {
  const view = useRef<ScrollView>(null);
  const [isLaidOut, setLaidOut] = useState(false);
  const [isPlaced, setPlaced] = useState(false);
  const [ends, setEnds] = useState(NO_ENDS);

  const onScroll = useCallback(
    (position: ScrollPosition) => {
      const next = canScroll ? hiddenEnds(position, slots) : NO_ENDS;
      setEnds((now) => (now.left === next.left && now.right === next.right ? now : next));
    },
    [canScroll, slots],
  );
  const moveToPage = useCallback(
    (animated: boolean) => {
      const position = scrollToPage(page, pageCount, slots);
      if (canScroll) view.current?.scrollTo({ x: position.offset, animated });
      onScroll(position);
    },
    [page, pageCount, slots, canScroll, onScroll],
  );
  useEffect(() => {
    if (isLaidOut) moveToPage(true);
  }, [isLaidOut, moveToPage]);
  // Shown only once it has been scrolled to its place.
  useEffect(() => {
    if (!isLaidOut) return;
    const frame = requestAnimationFrame(() => setPlaced(true));
    return () => cancelAnimationFrame(frame);
  }, [isLaidOut]);

  const onLayout = () => {
    moveToPage(false);
    setLaidOut(true);
  };
  return { view, ends, isPlaced: isPlaced || !canScroll, onLayout, onScroll };
}

interface ItemProps {
  index: number;
  entry: KeyboardAppEntry;
  /** None for the voice page, which has an icon. */
  label: string | undefined;
  isSelected: boolean;
}

const SwitcherItem = memo(function SwitcherItem({ index, entry, label, isSelected }: ItemProps) {
  const { t } = useTranslation();
  const colors = useKeyboardColors();
  const { navigateToPage } = useSwipeInfoActions();
  const goToPage = () => {
    // What ends a recording stands on the voice page.
    if (isDictationActive()) return;
    triggerKeyboardHaptic();
    navigateToPage(index);
  };
  const names = entry.type === "voice" ? [t("common__voice")] : inputMethodNames(entry, t);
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

/** Leads to the main app, where keyboards are switched on. */
function AddButton() {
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

/** Says that the row goes on behind the pill's end. */
function Fade({ color, isRight = false }: { color: string; isRight?: boolean }) {
  const id = isRight ? "fade-right" : "fade-left";
  const [outer, inner] = isRight ? [1, 0] : [0, 1];
  return (
    <View pointerEvents="none" style={[styles.fade, isRight ? styles.right : styles.left]}>
      <Svg width={FADE_WIDTH} height={PILL_HEIGHT}>
        <Defs>
          <LinearGradient id={id} x1={outer} x2={inner} y1={0} y2={0}>
            <Stop offset={0} stopColor={color} />
            <Stop offset={1 / 3} stopColor={color} />
            <Stop offset={2 / 3} stopColor={color} stopOpacity={0.5} />
            <Stop offset={1} stopColor={color} stopOpacity={0} />
          </LinearGradient>
        </Defs>
        <Rect width={FADE_WIDTH} height={PILL_HEIGHT} fill={`url(#${id})`} />
      </Svg>
    </View>
  );
}

const FADE_WIDTH = 24;

const styles = StyleSheet.create({
  pill: {
    height: PILL_HEIGHT,
    padding: PILL_INSET,
    borderRadius: PILL_HEIGHT / 2,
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
