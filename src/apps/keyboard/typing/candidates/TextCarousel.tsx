import { Fragment, memo, useEffect, useRef } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { inputMethodEngineService } from "../../../../keyboard-engine/composition/inputMethodEngineService";
import type { InputMethodCandidate } from "../../../../keyboard-engine/composition/inputMethodEngineState";
import { Text } from "../../../../ui/controls/Text";
import { useKeyboardColors } from "../../keyboardColors";
import { useGestureInfoState } from "../../shell/gestureInfo";
import { GLOBAL_HEADER_HEIGHT } from "../../shell/header/headerLayout";
import { KeyboardPressable } from "../../shell/KeyboardPressable";
import { enqueueTyping } from "../enqueueTyping";
import { TouchTargetList } from "../touches/TouchTargetList";
import { useTouchTarget } from "../touches/useTouchTarget";
import { PANEL_TOGGLE_WIDTH } from "./CandidatePanelToggle";
import { CandidateSourceIndicator } from "./CandidateSourceIndicator";

interface Props {
  /** Composing text to display before the candidates, or "" for none. */
  composition: string;
  candidates: InputMethodCandidate[];
  /** Typed letters that produced these candidates. */
  input: string;
  isCompact: boolean;
  /** Whether the space bar selects the first candidate. If so, this candidate is highlighted. */
  spaceSelectsFirstCandidate?: boolean;
}

type CarouselEntry = { text: string; candidate?: InputMethodCandidate };

const MIN_ITEM_WIDTH = 80;
const MIN_COMPACT_ITEM_WIDTH = 40;
const TEXT_PADDING = 8;
const DIVIDER_MARGIN = 10;

/**
 * Returns an item width at which a whole number of candidates fits into the visible part of the
 * strip.
 */
function calculateItemWidth(stripWidth: number): number {
  const between = 2 * DIVIDER_MARGIN + StyleSheet.hairlineWidth;
  // The padding of the last candidate may extend beyond the visible part.
  const count = Math.floor((stripWidth + TEXT_PADDING + between) / (MIN_ITEM_WIDTH + between));
  return Math.max(MIN_ITEM_WIDTH, (stripWidth + between) / Math.max(count, 1) - between);
}

/**
 * Load more candidates when the rest of the list is shorter than this fraction of the strip's
 * width.
 */
const LOAD_MORE_THRESHOLD = 0.3;

/**
 * Horizontally scrolling strip of candidates. It isn't a virtualized list, because that would
 * measure every candidate again after each key press.
 */
export function TextCarousel(props: Props) {
  const { composition, candidates, input, isCompact, spaceSelectsFirstCandidate } = props;
  const stripWidth = useGestureInfoState((state) => state.containerWidth) - PANEL_TOGGLE_WIDTH;
  const minWidth = isCompact ? MIN_COMPACT_ITEM_WIDTH : calculateItemWidth(stripWidth);
  const scrollViewRef = useRef<ScrollView>(null);
  const scrollMetricsRef = useRef({ offset: 0, viewportWidth: 0, contentWidth: 0 });
  const firstText = candidates[0]?.text;
  // Scrolls back to the start when the typed letters or the first candidate change.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the dependencies only determine when the effect runs
  useEffect(() => {
    if (scrollMetricsRef.current.offset > 0)
      scrollViewRef.current?.scrollTo({ x: 0, animated: false });
  }, [input, firstText]);
  const updateScrollMetrics = (changes: Partial<typeof scrollMetricsRef.current>) => {
    const { offset, viewportWidth, contentWidth } = Object.assign(
      scrollMetricsRef.current,
      changes,
    );
    if (
      viewportWidth > 0 &&
      contentWidth - offset - viewportWidth < LOAD_MORE_THRESHOLD * viewportWidth
    ) {
      fireAndForget(inputMethodEngineService.getNextCandidates());
    }
  };

  const items: CarouselEntry[] = candidates.map((candidate) => ({
    text: candidate.text,
    candidate,
  }));
  if (composition) items.unshift({ text: composition });
  return (
    <TouchTargetList style={styles.strip}>
      <ScrollView
        ref={scrollViewRef}
        horizontal
        keyboardShouldPersistTaps="always"
        showsHorizontalScrollIndicator={false}
        contentContainerStyle={isCompact && styles.compact}
        scrollEventThrottle={50}
        onLayout={({ nativeEvent }) =>
          updateScrollMetrics({ viewportWidth: nativeEvent.layout.width })
        }
        onContentSizeChange={(contentWidth) => updateScrollMetrics({ contentWidth })}
        onScroll={({ nativeEvent }) => updateScrollMetrics({ offset: nativeEvent.contentOffset.x })}
      >
        {items.map((item, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: each position reuses its view when the candidates change
          <Fragment key={index}>
            {index > 0 && (isCompact ? <View style={styles.gap} /> : <Divider />)}
            <CarouselItem
              {...item}
              input={input}
              minWidth={minWidth}
              isSelected={spaceSelectsFirstCandidate && item.candidate === candidates[0]}
            />
          </Fragment>
        ))}
      </ScrollView>
    </TouchTargetList>
  );
}

interface CarouselItemProps extends CarouselEntry {
  input: string;
  minWidth: number;
  isSelected?: boolean;
}

const CarouselItem = memo(function CarouselItem(props: CarouselItemProps) {
  const { text, candidate, input, minWidth, isSelected } = props;
  const colors = useKeyboardColors();
  const selectItem = () =>
    candidate
      ? inputMethodEngineService.selectCandidate(candidate, input)
      : inputMethodEngineService.confirmComposition({ enableInsertSpace: true });
  const targetProps = useTouchTarget(() => enqueueTyping(selectItem), { mayDisappear: true });
  return (
    <KeyboardPressable
      role="button"
      aria-selected={isSelected}
      {...targetProps}
      style={({ pressed }) => [styles.item, { minWidth }, pressed && styles.pressed]}
    >
      <Text
        numberOfLines={1}
        ellipsizeMode="head"
        style={[
          styles.text,
          { color: colors.text },
          isSelected && { backgroundColor: colors.firstCandidate },
        ]}
      >
        {text}
      </Text>
      {candidate?.source === "server" && <CandidateSourceIndicator candidate={candidate} />}
    </KeyboardPressable>
  );
});

function Divider() {
  const { divider } = useKeyboardColors();
  return <View style={[styles.divider, { backgroundColor: divider }]} />;
}

/** Touches this close to the strip's lower edge press a key below instead of a candidate. */
const KEY_TOUCH_OVERLAP = 6;

const styles = StyleSheet.create({
  strip: { flex: 1, height: GLOBAL_HEADER_HEIGHT, overflow: "hidden" },
  compact: { paddingHorizontal: 8 },
  item: {
    maxWidth: 200,
    height: GLOBAL_HEADER_HEIGHT - KEY_TOUCH_OVERLAP,
    paddingTop: KEY_TOUCH_OVERLAP,
    alignItems: "center",
    justifyContent: "center",
  },
  pressed: { opacity: 0.5 },
  text: {
    maxWidth: "100%",
    paddingHorizontal: TEXT_PADDING,
    paddingVertical: 4,
    borderRadius: 4,
    fontSize: 17,
    lineHeight: 22,
  },
  gap: { width: 5 },
  divider: {
    width: StyleSheet.hairlineWidth,
    height: 20,
    marginHorizontal: DIVIDER_MARGIN,
    marginTop: (GLOBAL_HEADER_HEIGHT - 20) / 2,
  },
});
