import { useEffect, useRef } from "react";
import { ScrollView, StyleSheet } from "react-native";
import { inputMethodEngineService } from "../../../../keyboard-engine/composition/inputMethodEngineService";
import { useInputMethodEngineState } from "../../../../keyboard-engine/composition/inputMethodEngineState";
import { Text } from "../../../../ui/controls/Text";
import { useKeyboardColors } from "../../keyboardColors";
import { KeyboardPressable } from "../../shell/KeyboardPressable";
import { enqueueTyping } from "../enqueueTyping";
import { useInputMethodInfoState } from "../inputMethodInfo";
import { KEY_BORDER_RADIUS } from "../keys/KeyCell";
import { insertDirectly } from "../keys/resolveKey";
import { TouchTargetList } from "../touches/TouchTargetList";
import { useTouchTarget } from "../touches/useTouchTarget";
import { syllableChips } from "./syllableChips";

/** A column among the keys: syllables to choose from while composing, else signs. */
export function ComposerPanel() {
  const cell = useInputMethodInfoState((state) =>
    state.getCells().find(({ key }) => key.type === "composerPanel"),
  );
  const isCursorMoving = useInputMethodInfoState((state) => state.isCursorMoving);
  const composerSplits = useInputMethodEngineState((state) =>
    state.isComposing ? state.composerSplits : "",
  );
  const { composer } = useKeyboardColors();
  const view = useRef<ScrollView>(null);
  // Another list begins at its beginning.
  // biome-ignore lint/correctness/useExhaustiveDependencies: they only tell when
  useEffect(() => view.current?.scrollTo({ y: 0, animated: false }), [cell, composerSplits]);
  if (!cell) return null;
  const { x, y, width, height } = cell.layout;
  const syllables = syllableChips(composerSplits);
  const { symbols = [] } = cell.key.props ?? {};
  return (
    <TouchTargetList
      style={[styles.column, { left: x, top: y, width, height, backgroundColor: composer }]}
    >
      <ScrollView
        ref={view}
        keyboardShouldPersistTaps="always"
        showsVerticalScrollIndicator={false}
      >
        {!isCursorMoving &&
          (syllables.length > 0
            ? syllables.map((syllable) => (
                <Chip
                  key={syllable}
                  text={syllable}
                  onChoose={() => inputMethodEngineService.confirmT9Syllable(syllable)}
                />
              ))
            : symbols.map((symbol) => (
                <Chip key={symbol} text={symbol} onChoose={() => insertDirectly(symbol)} />
              )))}
      </ScrollView>
    </TouchTargetList>
  );
}

function Chip({ text, onChoose }: { text: string; onChoose(): Promise<void> }) {
  const { text: color, line, pressedComposer } = useKeyboardColors();
  const offer = useTouchTarget(() => enqueueTyping(onChoose));
  return (
    <KeyboardPressable
      role="button"
      {...offer}
      style={({ pressed }) => [
        styles.chip,
        { borderBottomColor: line },
        pressed && { backgroundColor: pressedComposer },
      ]}
    >
      <Text numberOfLines={1} style={[styles.text, { color }]}>
        {text}
      </Text>
    </KeyboardPressable>
  );
}

const styles = StyleSheet.create({
  column: { position: "absolute", borderRadius: KEY_BORDER_RADIUS, overflow: "hidden" },
  chip: { height: 38, alignItems: "center", justifyContent: "center", borderBottomWidth: 1 },
  text: { fontSize: 19 },
});
