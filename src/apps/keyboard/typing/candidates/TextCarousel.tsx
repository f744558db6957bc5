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
import { PANEL_TOGGLE_WIDTH } from "./PanelToggle";
import { ServerMark } from "./ServerMark";

interface Props {
  /** As it is shown; "" when it has no place here. */
  composition: string;
  candidates: InputMethodCandidate[];
  /** The letters that they are for. */
  input: string;
  isCompact: boolean;
  /** The first one is marked. */
  spaceSelectsFirstCandidate?: boolean;
}

type Item = { text: string; candidate?: InputMethodCandidate };

const MIN_ITEM_WIDTH = 80;
const MIN_COMPACT_ITEM_WIDTH = 40;
const TEXT_PADDING = 8;
const LINE_MARGIN = 10;

/** The item width at which the strip ends with a whole word, and not with a line or half a word. */
function fitItemWidth(stripWidth: number): number {
  const between = 2 * LINE_MARGIN + StyleSheet.hairlineWidth;
  // The last word's padding may be cut off.
  const count = Math.floor((stripWidth + TEXT_PADDING + between) / (MIN_ITEM_WIDTH + between));
  return Math.max(MIN_ITEM_WIDTH, (stripWidth + between) / Math.max(count, 1) - between);
}

/** More words are asked for when so much of the strip's own length is left. */
const NEAR_END = 0.3;

/**
 * The words beside each other, to scroll through. No list that keeps only some of
 * them: it would measure each one again at every key.
 */
export function TextCarousel(props: Props) {
  const { composition, candidates, input, isCompact, spaceSelectsFirstCandidate } = props;
  const stripWidth = useGestureInfoState((state) => state.containerWidth) - PANEL_TOGGLE_WIDTH;
  const minWidth = isCompact ? MIN_COMPACT_ITEM_WIDTH : fitItemWidth(stripWidth);
  const view = useRef<ScrollView>(null);
  const place = useRef({ offset: 0, length: 0, content: 0 });
  const first = candidates[0]?.text;
  // Other words begin at the beginning.
  // biome-ignore lint/correctness/useExhaustiveDependencies: they only tell when
  useEffect(() => {
    if (place.current.offset > 0) view.current?.scrollTo({ x: 0, animated: false });
  }, [input, first]);
  const move = (change: Partial<typeof place.current>) => {
    const { offset, length, content } = Object.assign(place.current, change);
    if (length > 0 && content - offset - length < NEAR_END * length) {
      fireAndForget(inputMethodEngineService.getNextCandidates());
    }
  };

  const items: Item[] = candidates.map((candidate) => ({ text: candidate.text, candidate }));
  if (composition) items.unshift({ text: composition });
  return (
    <TouchTargetList style={styles.strip}>
      <ScrollView
        ref={view}
        horizontal
        keyboardShouldPersistTaps="always"
        showsHorizontalScrollIndicator={false}
        contentContainerStyle={isCompact && styles.compact}
        scrollEventThrottle={50}
        onLayout={({ nativeEvent }) => move({ length: nativeEvent.layout.width })}
        onContentSizeChange={(content) => move({ content })}
        onScroll={({ nativeEvent }) => move({ offset: nativeEvent.contentOffset.x })}
      >
        {items.map((item, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a place keeps its view, whatever word it has
          <Fragment key={index}>
            {index > 0 && (isCompact ? <View style={styles.gap} /> : <Line />)}
            <CarouselItem
              {...item}
              input={input}
              minWidth={minWidth}
              isMarked={spaceSelectsFirstCandidate && item.candidate === candidates[0]}
            />
          </Fragment>
        ))}
      </ScrollView>
    </TouchTargetList>
  );
}

interface ItemProps extends Item {
  input: string;
  minWidth: number;
  isMarked?: boolean;
}

const CarouselItem = memo(function CarouselItem(props: ItemProps) {
  const { text, candidate, input, minWidth, isMarked } = props;
  const colors = useKeyboardColors();
  const choose = () =>
    candidate
      ? inputMethodEngineService.selectCandidate(candidate, input)
      : inputMethodEngineService.confirmComposition({ enableInsertSpace: true });
  const offer = useTouchTarget(() => enqueueTyping(choose), { mayGo: true });
  return (
    <KeyboardPressable
      role="button"
      aria-selected={isMarked}
      {...offer}
      style={({ pressed }) => [styles.item, { minWidth }, pressed && styles.pressed]}
    >
      <Text
        numberOfLines={1}
        ellipsizeMode="head"
        style={[
          styles.text,
          { color: colors.text },
          isMarked && { backgroundColor: colors.firstCandidate },
        ]}
      >
        {text}
      </Text>
      {candidate?.source === "server" && <ServerMark candidate={candidate} />}
    </KeyboardPressable>
  );
});

function Line() {
  const { divider } = useKeyboardColors();
  return <View style={[styles.line, { backgroundColor: divider }]} />;
}

/** The keys below take touches from here on. */
const REACH_OF_KEYS = 6;

const styles = StyleSheet.create({
  strip: { flex: 1, height: GLOBAL_HEADER_HEIGHT, overflow: "hidden" },
  compact: { paddingHorizontal: 8 },
  item: {
    maxWidth: 200,
    height: GLOBAL_HEADER_HEIGHT - REACH_OF_KEYS,
    paddingTop: REACH_OF_KEYS,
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
  line: {
    width: StyleSheet.hairlineWidth,
    height: 20,
    marginHorizontal: LINE_MARGIN,
    marginTop: (GLOBAL_HEADER_HEIGHT - 20) / 2,
  },
});
