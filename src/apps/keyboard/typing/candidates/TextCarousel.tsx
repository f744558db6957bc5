import { useEffect, useRef } from "react";
import { FlatList, Pressable, StyleSheet, View } from "react-native";
import { runBeside } from "../../../../foundation/tasks/runBeside";
import { inputMethodEngineService } from "../../../../keyboard-engine/composition/inputMethodEngineService";
import type { InputMethodCandidate } from "../../../../keyboard-engine/composition/inputMethodEngineState";
import { triggerInputMethodHaptic } from "../../../../keyboard-engine/haptics";
import { Text } from "../../../../ui/controls/Text";
import { useKeyboardColors } from "../../keyboardColors";
import { GLOBAL_HEADER_HEIGHT } from "../../shell/header/headerLayout";
import { useSwipeTouchLock } from "../../shell/useSwipeTouchLock";
import { typeInTurn } from "../typeInTurn";
import { ServerMark } from "./ServerMark";

interface Props {
  /** As it is shown; "" when it has no place here. */
  composition: string;
  candidates: InputMethodCandidate[];
  isCompact: boolean;
  /** The first one is marked. */
  spaceSelectsFirstCandidate?: boolean;
}

type Item = { text: string; candidate?: InputMethodCandidate };

/** The words beside each other, to scroll through. */
export function TextCarousel(props: Props) {
  const { composition, candidates, isCompact, spaceSelectsFirstCandidate } = props;
  const { touchLockHandlers } = useSwipeTouchLock();
  const list = useRef<FlatList<Item>>(null);
  const first = candidates[0]?.text;
  // Other words begin at the beginning.
  // biome-ignore lint/correctness/useExhaustiveDependencies: they only tell when
  useEffect(() => {
    list.current?.scrollToOffset({ offset: 0, animated: false });
  }, [composition, first]);

  const items: Item[] = candidates.map((candidate) => ({ text: candidate.text, candidate }));
  if (composition) items.unshift({ text: composition });
  return (
    <View style={styles.strip} {...touchLockHandlers}>
      <FlatList
        ref={list}
        horizontal
        keyboardShouldPersistTaps="always"
        showsHorizontalScrollIndicator={false}
        contentContainerStyle={styles.content}
        data={items}
        keyExtractor={({ candidate }, index) => (candidate ? `candidate-${index}` : "composition")}
        initialNumToRender={8}
        maxToRenderPerBatch={5}
        windowSize={3}
        onEndReachedThreshold={0.3}
        onEndReached={() => runBeside(inputMethodEngineService.getNextCandidates())}
        ItemSeparatorComponent={isCompact ? CompactGap : Line}
        renderItem={({ item }) => (
          <CarouselItem
            {...item}
            isCompact={isCompact}
            isMarked={spaceSelectsFirstCandidate && item.candidate === candidates[0]}
          />
        )}
      />
    </View>
  );
}

interface ItemProps extends Item {
  isCompact: boolean;
  isMarked?: boolean;
}

function CarouselItem({ text, candidate, isCompact, isMarked }: ItemProps) {
  const colors = useKeyboardColors();
  const press = () => {
    triggerInputMethodHaptic();
    typeInTurn(() =>
      candidate
        ? inputMethodEngineService.selectCandidate(candidate)
        : inputMethodEngineService.confirmComposition({ enableInsertSpace: true }),
    );
  };
  return (
    <Pressable
      role="button"
      onPress={press}
      style={({ pressed }) => [styles.item, isCompact && styles.compact, pressed && styles.pressed]}
    >
      <View style={[styles.label, isMarked && { backgroundColor: colors.firstCandidate }]}>
        <Text numberOfLines={1} ellipsizeMode="head" style={[styles.text, { color: colors.text }]}>
          {text}
        </Text>
      </View>
      {candidate && <ServerMark candidate={candidate} />}
    </Pressable>
  );
}

const CompactGap = () => <View style={styles.gap} />;

function Line() {
  const { divider } = useKeyboardColors();
  return <View style={[styles.line, { backgroundColor: divider }]} />;
}

/** The keys below take touches from here on. */
const REACH_OF_KEYS = 6;

const styles = StyleSheet.create({
  strip: { flex: 1, height: GLOBAL_HEADER_HEIGHT, overflow: "hidden" },
  content: { paddingHorizontal: 8 },
  item: {
    minWidth: 80,
    maxWidth: 200,
    height: GLOBAL_HEADER_HEIGHT - REACH_OF_KEYS,
    paddingTop: REACH_OF_KEYS,
    alignItems: "center",
    justifyContent: "center",
  },
  compact: { minWidth: 40 },
  pressed: { opacity: 0.5 },
  label: { paddingHorizontal: 8, paddingVertical: 4, borderRadius: 4, maxWidth: "100%" },
  text: { fontSize: 17, lineHeight: 22 },
  gap: { width: 5 },
  line: {
    width: StyleSheet.hairlineWidth,
    height: 20,
    marginHorizontal: 10,
    marginTop: (GLOBAL_HEADER_HEIGHT - 20) / 2,
  },
});
